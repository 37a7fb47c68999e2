using System.Numerics;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Economy;

/// <summary>
/// Looks like the player, stands beside the pages and wears what they sell: one thing after the other, or at once what the
/// pointer rests on.
/// </summary>
public class CatalogFigure : Component
{
    /// <summary>Seconds for which it wears a thing.</summary>
    private const float SHOW_TIME = 4;

    private const string JOY = "Joy";

    /// <summary>Degrees by which it turns away to show its back.</summary>
    private const float BACK_TURN = 155;

    private ClothesCatalogBundle[] m_offers = [];
    private ClothesCatalogBundle? m_worn;
    private AvatarVisual? m_figure;

    /// <summary>Dresses where nobody sees it.</summary>
    private AvatarVisual? m_next;
    private bool m_isTryingOn;

    /// <summary>Is glad of what was bought, whatever the pointer rests on.</summary>
    private bool m_isGlad;
    private float m_timer;

    /// <summary>Shows clothes; without any there is no figure.</summary>
    public void Show(IEnumerable<ClothesCatalogBundle> offers)
    {
        m_offers = [.. offers.Where(static offer => offer.Items.Values.Any(static item => item is WearableItemModel))];
        Object.Active = m_offers.Length > 0;
        if (m_offers.Length > 0 && !m_offers.Contains(m_worn))
            Wear(m_offers[0]);
    }

    /// <summary>Wears what a question is about.</summary>
    public void TryOn(ClothesCatalogBundle offer)
    {
        if (!m_offers.Contains(offer))
            return;
        m_isGlad = false;
        Wear(offer);
    }

    /// <summary>Wears what was bought, and jumps for joy.</summary>
    public void Celebrate(ClothesCatalogBundle offer)
    {
        if (!m_offers.Contains(offer))
            return;
        Wear(offer);
        (m_isGlad, m_timer) = (true, 0);
        if (m_next == null)
            m_figure?.Object.Get<AvatarAnimation>()?.PlayEmote(JOY, true, true);
    }

    /// <summary>Goes, until there is something to show again.</summary>
    public void Leave()
    {
        m_offers = [];
        m_worn = null;
        Replace(ref m_next, null);
        Replace(ref m_figure, null);
    }

    private static void Replace(ref AvatarVisual? figure, AvatarVisual? other)
    {
        if (figure.Exists())
            figure!.Object.Destroy();
        figure = other;
    }

    protected override void OnDestroyed() => Leave();

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_next is { ready: true, dressing: false })
            GoOn(m_next);
        m_isGlad &= m_timer < SHOW_TIME;
        // What a question is about stays on.
        if (PopupManager.Instance is { showing: true })
        {
            m_timer = 0;
            return;
        }
        foreach (var offer in m_offers)
            if (offer.isLookedAt && !m_isGlad)
            {
                m_timer = 0;
                Wear(offer);
                return;
            }
        if (m_timer > SHOW_TIME && m_offers.Length > 0)
            Wear(m_offers[(Array.IndexOf(m_offers, m_worn) + 1) % m_offers.Length]);
    }

    private void Wear(ClothesCatalogBundle offer)
    {
        if (offer == m_worn || Player.instance?.avatar?.data is not { } me)
            return;
        m_worn = offer;
        m_timer = 0;
        var body = Stage.Create("Figure", AvatarManager.instance!.visualContainer);
        Replace(ref m_next, body.Add<AvatarVisual>());
        m_next!.InitializePartialVisual(new AvatarPartialVisual
        {
            gender = me.gender, skinTone = me.skinTone,
            wearable = me.inventory.wearable,
        });
        m_isTryingOn = false;
    }

    /// <summary>Whoever has their own clothes on tries on the new ones, and comes out in these.</summary>
    private void GoOn(AvatarVisual figure)
    {
        if (!m_isTryingOn)
        {
            m_isTryingOn = true;
            foreach (var item in m_worn!.Items.Values)
                figure.AttachItem(item.name);
            return;
        }
        m_next = null;
        Replace(ref m_figure, figure);
        foreach (var item in m_worn!.Items.Values.OfType<WearableItemModel>())
            TakeOffWhatHides(figure, item.typeData.slot);
        figure.Object.SetParent(Object, Keep.Nothing);
        figure.Object.SetLayer(Object.Layer);
        if (!m_isGlad && m_worn.Items.Values.OfType<WearableItemModel>().All(static item => item.typeData.slot == Slot.Back))
            ShowBack(figure);
        var movement = figure.Object.Add<AvatarAnimation>();
        movement.Init();
        movement.isInCar = figure.IsCarEquipped;
        movement.SetMode(AvatarAnimation.AnimationMode.UI);
        movement.PlayUIIdle(false);
        if (m_isGlad)
            movement.PlayEmote(JOY, false, true);
        else if (m_worn.Items.Values.Any(static item => !string.IsNullOrEmpty(item.animationAvatar)))
            figure.PlayAnimatedItem();
    }

    /// <summary>Wings and backpacks are hidden from the front: after a smile it turns round.</summary>
    private static void ShowBack(AvatarVisual figure)
    {
        var turn = figure.Object.Add<TweenRotation>();
        (turn.To, turn.Delay, turn.Duration) = (new Vector3(0, BACK_TURN, 0), 0.8f, 0.5f);
    }

    private static void TakeOffWhatHides(AvatarVisual figure, Slot slot)
    {
        foreach (var cover in figure.GetOccluders(slot))
            figure.RemoveItem(cover);
        if (slot == Slot.Hair)
            figure.RemoveItem(Slot.Hat);
        if (slot != Slot.Car)
            figure.RemoveItem(Slot.Car);
    }
}
