/*
 * Places models of furniture from a page's offers in the corner. Show clears the corner, gives
 * each piece a free place on floor or wall and requests its model; OnFrameStep then sets up each
 * model once it has loaded. The list m_coming links the two.
 */
namespace Nuvra.Client.Economy;

/// <summary>The corner of a room, furnished with what a page sells: the first pieces for which it has places.</summary>
public class CatalogCorner : Component
{
    [Bind("FloorPlaces")] private SceneObject m_floorPlaces = null!;
    [Bind("WallPlaces")] private SceneObject m_wallPlaces = null!;

    private readonly List<(AssetRequest Model, SceneObject Place)> m_coming = [];

    /// <summary>Without furniture among the offers there is no corner.</summary>
    public void Show(IEnumerable<ClothesCatalogBundle> offers)
    {
        Clear();
        foreach (var item in offers.SelectMany(static offer => offer.Items.Values).OfType<RoomItemModel>())
        {
            var places = item.typeData.placement == RoomTypeDataModel.Placement.Wall ? m_wallPlaces : m_floorPlaces;
            // A place counts as taken while its piece is in the list; a piece without a free place
            // is skipped.
            if (places.Children.FirstOrDefault(place => !m_coming.Exists(coming => coming.Place == place)) is { } free)
                m_coming.Add((PackageManager.instance!.GetAsset(item.asset), free));
        }
        Object.Active = m_coming.Count > 0;
    }

    private void Clear()
    {
        m_coming.Clear();
        foreach (var place in m_floorPlaces.Children.Concat(m_wallPlaces.Children))
            place.DestroyChildren();
    }

    protected override void OnFrameStep()
    {
        for (var i = 0; i < m_coming.Count; i++)
            if (m_coming[i] is { Model.isComplete: true } piece)
            {
                // Stepping back after the removal keeps the next piece, which moves into this
                // index, from being missed.
                m_coming.RemoveAt(i--);
                if (piece.Model.result is Template model)
                    model.Make(Stage, piece.Place).SetLayer(Object.Layer);
            }
    }
}
