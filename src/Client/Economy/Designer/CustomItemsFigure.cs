using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Screens.CustomItem;

/// <summary>Lets the player's own figure wear the design while it is being made, just as others will see it.</summary>
public class CustomItemsFigure : Component
{
    [Bind("Figure")] private OwnFigure m_ownFigure = null!;

    private AvatarVisual? m_figure;
    private string m_garment = "";
    private MeshRenderer? m_worn;
    private Slot m_slot;

    /// <summary>What the design is worn in place of.</summary>
    private AttachedItem? m_before;
    private List<Material> m_materialsBefore = [];

    /// <param name="garment">Its name.</param>
    /// <param name="design">The layers on it.</param>
    public void Wear(string garment, List<Material> design)
    {
        if (m_ownFigure.visual is not { } figure)
            return;
        // Each visit has a figure of its own.
        if (figure != m_figure)
            (m_figure, m_garment, m_worn, m_before) = (figure, "", null, null);
        if (garment != m_garment)
        {
            m_garment = garment;
            ItemManager.instance?.RequestItem(garment, item =>
            {
                if (figure == m_figure && garment == m_garment && item is WearableItemModel found)
                    Change(figure, found);
            });
        }
        if (m_worn.Exists() && m_worn!.Materials != design)
            m_worn.Materials = design;
    }

    private void Change(AvatarVisual figure, WearableItemModel garment)
    {
        if (m_before != null)
        {
            figure.AttachItemVisual(m_slot, new AttachedItem(m_before.guid, m_before.prefab), m_before.side);
            if (RendererAt(figure, m_slot) is { } renderer)
                renderer.Materials = m_materialsBefore;
        }
        else if (m_worn.Exists())
            figure.RemoveItem(m_slot);
        m_slot = garment.typeData.slot;
        foreach (var cover in figure.GetCovers(m_slot))
            figure.RemoveItem(cover);
        m_before = figure.allAttachedItems.GetValueOrDefault(m_slot);
        m_materialsBefore = RendererAt(figure, m_slot)?.Materials ?? [];
        figure.AttachItem(garment.name);
        m_worn = RendererAt(figure, m_slot);
        figure.Object.SetLayer(Object.Layer);
    }

    private static MeshRenderer? RendererAt(AvatarVisual figure, Slot slot) =>
        figure.allAttachedItems.GetValueOrDefault(slot)?.obj.FirstOrDefault()?.GetAll<MeshRenderer>(withInactive: true).FirstOrDefault();
}
