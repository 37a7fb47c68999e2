namespace Nuvra.Client.Startup;

/// <summary>The loader's own texts: the string tables come later than it does.</summary>
internal static class LoaderTexts
{
    public sealed record Panel(string Text, string Details, string Button);

    public static readonly string[] Tips =
    [
        "Preparing the landing zone", "Opening the clothing stores", "Clearing the floors from fallen leaves", "Packing Your Gifts",
        "Opening Nuvra in a second", "Hold on for just a moment", "Waking up the animals in Kruger", "Clearing the snow from Ruvuzizur",
        "Putting amazing prizes in Gacha!", "Opening the parasols in Viz", "Cleaning the windows in the lobby", "Preparing new missions",
        "Preparing new Photobooth backgrounds", "Refuelling the cars in the Car Shop", "Designing new clothes", "Adding items to the Rezizu",
        "Adding questions to London Trivia", "Inventing names for new games", "Making tea", "Furnishing the rooms",
        "Connecting Devad to the electric grid", "Feeding Nuvrazilla", "Cleaning the sand in Viz", "Infalting the floaties in Viz",
        "Putting on sunscreen lotion", "Choosing fruit for shakes", "Turning the Ferris wheel ", "Adding new games", "Inventing new dance moves",
        "Drawing new postcards ",
    ];

    public static readonly string[] HebrewTips =
    [
        "מכינים את אזור הנחיתה", "פותחים את חנויות הבגדים", "מטאטאים את העלים מהרצפה", "אורזים לכם מתנות",
        "עוד שנייה פותחים את נוברה", "חכו רק עוד רגע", "מעירים את החיות בקרוגר", "מפנים את השלג מרובוזיזור",
        "שמים פרסים מדהימים בגאצ'ה!", "פותחים את השמשיות בוויז", "מנקים את החלונות בלובי", "מכינים משימות חדשות",
        "מכינים רקעים חדשים לתא הצילום", "מתדלקים את המכוניות בחנות המכוניות", "מעצבים בגדים חדשים", "מוסיפים פריטים לרזיזו",
        "מוסיפים שאלות לטריוויה של לונדון", "ממציאים שמות למשחקים חדשים", "מכינים תה", "מרהטים את החדרים",
        "מחברים את דבאד לחשמל", "מאכילים את נוברזילה", "מנקים את החול בוויז", "מנפחים את המצופים בוויז",
        "מורחים קרם הגנה", "בוחרים פירות לשייקים", "מסובבים את הגלגל הענק", "מוסיפים משחקים חדשים", "ממציאים צעדי ריקוד חדשים",
        "מציירים גלויות חדשות",
    ];

    public static Panel For(Loader.State state, bool isHebrew) => (state, isHebrew) switch
    {
        (Loader.State.ERROR_CONNECTION, false) => new("Network connection failed.\nPlease verify the network connection.", "Error code: {0}\nError message: {1}", "Try again"),
        (Loader.State.ERROR_CONNECTION, true) => new("לא ניתן להתחבר לשרת.\nאנא וודאו שהחיבור לאינטרנט תקין.", "קוד השגיאה: {0}\nהודעת השגיאה: {1}", "נסו שוב"),
        (Loader.State.ERROR_UPDATE_REQUIRED, false) => new("A new version exists\nPlease re-launch the game using the shortcut on the desktop.", "", "Ok"),
        (Loader.State.ERROR_UPDATE_REQUIRED, true) => new("יש גרסה חדשה\nאנא הפעילו את המשחק מחדש דרך קיצור הדרך בשולחן העבודה.", "", "אישור"),
        (_, false) => new("An error occured,\nplease reconnect.", "", "Ok"),
        (_, true) => new("אירעה תקלה,\nאנא התחברו שוב.", "", "אישור"),
    };
}
