using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Engine;
using Nuvra.Protocol;
using Nuvra.Server;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Life.Tests;

/// <summary>What the shops sell, as the client reads it: every fault names the shop and the offer.</summary>
[Collection("One game at a time")]
public sealed class ShopContentTests
{
    private static readonly string[] s_shops = [.. TestGame.Cities, "viz-pop-up", "devad-pop-up", "hollywood-pop-up"];

    private readonly Stage m_stage = new();
    private readonly WorldData m_world = new(TestGame.ReadMetadata("World"));
    private readonly List<string> m_faults = [];
    private readonly HashSet<string> m_sold = [];

    public ShopContentTests()
    {
        TestGame.LoadContent(m_stage);
    }

    [Fact]
    public void Every_offer_is_there_and_costs_what_such_things_cost()
    {
        foreach (var name in s_shops)
        {
            var catalog = m_world.FindCatalog(name, 0)!;
            var shop = LzString.Decompress(catalog.English).AsModel<CatalogModel>()!;
            var hebrew = LzString.Decompress(catalog.Hebrew).AsModel<CatalogModel>()!;
            var city = name.Split('-')[0];
            if (shop.endTime == 0 && shop.pages.SelectMany(static page => page.items).Count(static offer => offer.price[0].balance < 90) < 8)
                m_faults.Add($"{name}: there are not eight things for less than 90 coins");
            foreach (var (page, translated) in shop.pages.Zip(hebrew.pages))
            {
                if (page.title == translated.title)
                    m_faults.Add($"{name}, {page.title}: the title is missing in Hebrew");
                if (m_stage.Assets.Get<Template>($"ui_clothescatalogscreen:{page.template}") is not { } template)
                {
                    m_faults.Add($"{name}, {page.title}: there is no page {page.template}");
                    continue;
                }
                var layout = template.Make(m_stage);
                foreach (var offer in page.items)
                {
                    var place = $"{name}, {page.title}, {offer.id}";
                    if (layout.Find(offer.id!) == null)
                        m_faults.Add($"{place}: the page has no such place");
                    CheckItems(place, city, offer);
                }
            }
        }
        Assert.Empty(m_faults);
    }

    private void CheckItems(string offer, string city, CatalogItemModel bundle)
    {
        foreach (var name in bundle.items)
        {
            if (m_world.FindItem(name) is not { } record)
            {
                m_faults.Add($"{offer}: there is no item {name}");
                continue;
            }
            var item = record.English.ToJsonString().AsModel<ItemModel>(new ItemModelConverter())!;
            if (!m_sold.Add(name))
                m_faults.Add($"{offer}: another shop sells {name} too");
            if (item.displayName == (string?)record.Hebrew["displayName"])
                m_faults.Add($"{offer}: {name} has no Hebrew name");
            if (m_stage.Assets.Get<Texture>(item.icon) == null)
                m_faults.Add($"{offer}: {name} has no picture");
            if (item.prerequisites.Any(needed => needed.guid != city || needed.value is < 1 or > 3))
                m_faults.Add($"{offer}: {name} needs stars that one does not earn here");
            var price = bundle.price.Single().balance;
            var (least, most) = item switch
            {
                RoomItemModel => (60, 500),
                WearableItemModel { typeData.slot: Slot.Car } => (2500, 4000),
                WearableItemModel { typeData.slot: Slot.Costume or Slot.CostumeBody or Slot.CostumeHead } => (900, 1500),
                WearableItemModel { typeData.slot: Slot.Hair or Slot.FullBody } => (250, 480),
                _ => (40, 480),
            };
            if (price < least || price > most)
                m_faults.Add($"{offer}: {price} coins for {name} are not between {least} and {most}");
        }
    }
}
