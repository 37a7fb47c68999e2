using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>Says whether a player may have or enter something, and tells the player what is missing.</summary>
public class PrerequisitesValidator : ManagerBase<PrerequisitesValidator>
{
    /// <summary>Kind of a requirement that is not met.</summary>
    public enum PrerequisiteCheck
    {
        XpGeneral = 0,
        XpZone = 1,
        Currency = 3,
        Validation = 4,
    }

    /// <summary>What the player is shown.</summary>
    public enum ErrorDisplay
    {
        XpGeneral = 2,
        XpZone = 3,
        Currency = 4,
        Validation = 5,
        None = 6,
    }

    /// <summary>One requirement that is not met.</summary>
    /// <param name="check">Its kind.</param>
    /// <param name="expected">The level or balance it takes.</param>
    /// <param name="available">What the player has of it.</param>
    /// <param name="guid">The level's zone group, or the currency.</param>
    public sealed record PrerequisiteError(PrerequisiteCheck check, float expected, float available, string guid);

    public sealed class PrerequisiteErrors(params PrerequisiteError[]? errors)
    {
        public PrerequisiteError[]? errors { get; } = errors;

        public bool valid => errors is not { Length: > 0 };

        public bool Contains(PrerequisiteCheck check) => Get(check) != null;

        /// <summary>The first of that kind.</summary>
        public PrerequisiteError? Get(PrerequisiteCheck check) => errors == null ? null : Array.Find(errors, error => error.check == check);
    }

    protected override void OnInit() => SetReady();

    /// <summary>Before there is an avatar, nothing is missing.</summary>
    /// <param name="prerequisites">Levels and the like.</param>
    /// <param name="currencies">The balances that it takes.</param>
    /// <param name="target">Who is to have it; otherwise the player.</param>
    public static PrerequisiteErrors Validate(IEnumerable<PrerequisiteModel>? prerequisites, IEnumerable<CurrencyModel>? currencies = null, AvatarModel? target = null)
    {
        if ((target ?? Player.instance?.avatar?.data) is not { } record)
            return new PrerequisiteErrors();
        var checks = (prerequisites ?? []).Select(needed => Check(needed, record)).Concat((currencies ?? []).Select(needed => Check(needed, record)));
        return new PrerequisiteErrors([.. checks.OfType<PrerequisiteError>()]);
    }

    private static PrerequisiteError? Check(PrerequisiteModel needed, AvatarModel record)
    {
        var isGeneral = needed.guid == AvatarModel.GENERAL_LEVEL;
        return needed.type switch
        {
            PrerequisiteModel.PrerequisiteType.Level =>
                Compare(isGeneral ? PrerequisiteCheck.XpGeneral : PrerequisiteCheck.XpZone, needed.value, record.GetLevelAtZone(needed.guid), needed.guid),
            PrerequisiteModel.PrerequisiteType.Validation =>
                Compare(PrerequisiteCheck.Validation, needed.value, AuthClient.instance?.mailAuthStatus is { isValidated: true } ? 1 : 0, ""),
            _ => null,
        };
    }

    private static PrerequisiteError? Check(CurrencyModel needed, AvatarModel record) =>
        Compare(PrerequisiteCheck.Currency, needed.balance, record.GetCurrencyBalance(needed.guid ?? ""), needed.guid ?? "");

    private static PrerequisiteError? Compare(PrerequisiteCheck check, float expected, float available, string guid) =>
        expected > available ? new PrerequisiteError(check, expected, available, guid) : null;

    /// <summary>Tells the player the one thing that matters most.</summary>
    /// <param name="source">Who asked: the words speak of what the player wanted to do.</param>
    /// <param name="errors">What is missing.</param>
    /// <param name="onClosed">Called when the popup closes; there is not always one.</param>
    public static void DisplayError(object source, PrerequisiteErrors errors, PopupBase.ClosedCallback? onClosed = null)
    {
        var popups = PopupManager.Instance;
        var display = GetErrorToDisplay(errors);
        if (display == ErrorDisplay.XpGeneral)
        {
            var level = errors.Get(PrerequisiteCheck.XpGeneral)!.expected;
            popups?.Show("MissingGlobalLevelPopup", onClosed, $"{TargetByType(source)}_MISSING_XP_GENERAL|{Write(level)}|{PlayerLevelManager.instance?.GetBadgeSpriteName((int)level)}", false);
        }
        else if (display == ErrorDisplay.XpZone)
            popups?.Show("MissingLocalLevelPopup", onClosed, $"{TargetByType(source)}_MISSING_XP_ZONE|{Write(errors.Get(PrerequisiteCheck.XpZone)!.expected)}", false);
        else if (display == ErrorDisplay.Currency)
            popups?.Show("MissingCurrencyPopup", onClosed, false);
        else if (display == ErrorDisplay.Validation)
            MenuManager.Instance?.SetScreen("EmailValidationScreen", source is ButtonPrerequisite button ? button.ButtonId : (source as Component)?.Object.Name ?? "", false, null);
    }

    public static ErrorDisplay GetErrorToDisplay(PrerequisiteErrors errors) =>
        errors.Contains(PrerequisiteCheck.Validation) ? ErrorDisplay.Validation
        : errors.Contains(PrerequisiteCheck.XpGeneral) ? ErrorDisplay.XpGeneral
        : errors.Contains(PrerequisiteCheck.XpZone) ? ErrorDisplay.XpZone
        : errors.Contains(PrerequisiteCheck.Currency) ? ErrorDisplay.Currency
        : ErrorDisplay.None;

    private static string Write(float level) => level.ToString(CultureInfo.InvariantCulture);

    /// <summary>How the keys of the texts begin.</summary>
    private static string TargetByType(object source) => source.GetType().Name switch
    {
        nameof(ChatManager) => "ENTER_ROOM",
        nameof(ActivityManager) => "ENTER_ACTIVITY",
        nameof(PlayerRoomStore) => "BUY_ROOM",
        nameof(ClothesCatalogScreen) => "BUY_ITEM",
        _ => "GENERIC",
    };
}
