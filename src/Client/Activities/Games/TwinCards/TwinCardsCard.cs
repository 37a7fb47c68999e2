using System.Numerics;

namespace Nuvra.Activities.TwinCards;

/// <summary>A card with five things, which comes from above and goes to the left.</summary>
public class TwinCardsCard : StateComponent<TwinCardsCard.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        Showing = 2,
        MoveToCard1 = 3,
    }

    private const float LEAST_SIZE = 0.5f;

    private static readonly Vector3 s_start = new(370, 1000, 0);
    private static readonly Vector3 s_card2Pos = new(370, 0, 0);
    private static readonly Vector3 s_card1Pos = new(-370, 0, 0);

    [Bind(".")] private Panel m_panel = null!;
    private readonly List<SpriteWidget> m_sprites = [];
    private float m_speed;

    public bool Moving => m_state is State.Showing or State.MoveToCard1;

    /// <param name="speed">Seconds to slide to a place.</param>
    /// <param name="onSpriteClicked">Gets the thing's name and its place in the world.</param>
    public void Init(float speed, Action<TwinCardsCard, string, Vector3> onSpriteClicked)
    {
        m_speed = speed;
        foreach (var slot in Object.Children)
            if (slot.Name.Contains("Sprite", StringComparison.Ordinal))
            {
                var sprite = slot.Child("Look")!.Require<SpriteWidget>();
                m_sprites.Add(sprite);
                sprite.Object.Require<TouchArea>().Pressed += () => onSpriteClicked(this, sprite.Name, slot.Position);
            }
    }

    /// <summary>Hangs up other things, each turned and sized in its own way.</summary>
    public void SetSprites(string[] names)
    {
        for (var i = 0; i < m_sprites.Count; i++)
        {
            m_sprites[i].Name = names[i];
            var slot = m_sprites[i].Object.Parent!;
            slot.LocalEuler = new Vector3(0, 0, Stage.Random.Range(0, 360));
            slot.LocalScale = new Vector3(Stage.Random.Range(LEAST_SIZE, 1));
        }
    }

    /// <summary>Comes from above, over all other cards.</summary>
    public void Show(int depth)
    {
        m_panel.Depth = depth;
        Object.LocalPosition = s_start;
        SetState(State.Showing);
    }

    public void StandAtLeft()
    {
        Object.LocalPosition = s_card1Pos;
        SetState(State.Idle);
    }

    /// <summary>That thing hops.</summary>
    public void PointOut(string name) => m_sprites.Find(sprite => sprite.Name == name)?.Object.Require<TweenScale>().Replay();

    protected override void OnStep()
    {
        if (!Moving)
            return;
        var (from, to) = m_state == State.Showing ? (s_start, s_card2Pos) : (s_card2Pos, s_card1Pos);
        Object.LocalPosition = Vector3.Lerp(from, to, Math.Min(1, m_timer / m_speed));
        if (m_timer >= m_speed)
            SetState(State.Idle);
    }
}
