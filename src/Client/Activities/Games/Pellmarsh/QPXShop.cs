using System.Globalization;
using System.Text;
using Pellmarsh.Types;

namespace Pellmarsh
{
    /// <summary>Sells figures. Its purse, and what was bought, are remembered on this machine.</summary>
    public class QPXShop : Component
    {
        [Field] public int coinsLeft { get; set; }
        [Field] public Label? coinsText { get; set; }

        /// <summary>Names of the files that remember the purse, and who was chosen.</summary>
        [Field] public string coinsPlayerPrefs { get; set; } = "Coins";
        [Field] public string playerPrefsName { get; set; } = "CurrentPlayer";
        [Field] public List<ShopItem> shopItems { get; set; } = [];
        [Field] public int currentItem { get; set; }
        [Field] public Color unselectedColor { get; set; } = new(0.6f, 0.6f, 0.6f);
        [Field] public Color selectedColor { get; set; } = Color.White;

        protected override void OnCreated()
        {
            coinsLeft = Recall(coinsPlayerPrefs, coinsLeft);
            currentItem = Recall(playerPrefsName, currentItem);
            ShowCoins();
            UpdateItems();
        }

        public void UpdateItems()
        {
            for (var i = 0; i < shopItems.Count; i++)
            {
                var item = shopItems[i];
                item.lockState = Recall(item.playerPrefsName, item.lockState);
                var isLocked = item.lockState <= 0;
                if (item.itemButton.Get<Widget>() is { } picture)
                    picture.Color = !isLocked && i == currentItem ? selectedColor : unselectedColor;
                if (item.itemButton.Child("TextPrice") is not { } price)
                    continue;
                price.Active = isLocked;
                if (isLocked && price.Get<Label>() is { } label)
                    label.Text = item.costToUnlock.ToString(CultureInfo.InvariantCulture);
            }
        }

        public void BuyItem(int itemNumber)
        {
            var item = shopItems[itemNumber];
            if (item.lockState <= 0)
            {
                if (coinsLeft < item.costToUnlock)
                {
                    UpdateItems();
                    return;
                }
                item.lockState = 1;
                Remember(item.playerPrefsName, 1);
                coinsLeft -= item.costToUnlock;
                Remember(coinsPlayerPrefs, coinsLeft);
                ShowCoins();
            }
            SelectItem(itemNumber);
            UpdateItems();
        }

        public void SelectItem(int itemNumber) => Remember(playerPrefsName, currentItem = itemNumber);

        private void ShowCoins()
        {
            if (coinsText != null)
                coinsText.Text = coinsLeft.ToString(CultureInfo.InvariantCulture);
        }

        private static int Recall(string name, int plain) => App.platform.Files.Read(name) is { } stored && int.TryParse(Encoding.ASCII.GetString(stored), CultureInfo.InvariantCulture, out var number) ? number : plain;

        private static void Remember(string name, int number) => App.platform.Files.Write(name, Encoding.ASCII.GetBytes(number.ToString(CultureInfo.InvariantCulture)));
    }
}

namespace Pellmarsh.Types
{
    /// <summary>A figure that can be bought.</summary>
    public sealed class ShopItem
    {
        /// <summary>Its child "TextPrice" shows what it costs.</summary>
        [Field] public SceneObject itemButton { get; set; } = null!;

        /// <summary>0 or less is locked.</summary>
        [Field] public int lockState { get; set; }
        [Field] public int costToUnlock { get; set; } = 100;

        /// <summary>Name of the file that remembers it.</summary>
        [Field] public string playerPrefsName { get; set; } = "PellmarshFigure";
    }
}
