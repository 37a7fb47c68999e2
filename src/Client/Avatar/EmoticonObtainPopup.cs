namespace Nuvra.Client.Avatar;

/// <summary>
/// Says how a sticker is obtained. It is shown with a way's name, "Mission", or with the way and a text of the sticker's own,
/// "Mission|Help the penguin".
/// </summary>
public class EmoticonObtainPopup : MessagePopup
{
    private static readonly Dictionary<EmoticonModel.ObtainabilityType, (string Icon, string Text)> WAYS = new()
    {
        [EmoticonModel.ObtainabilityType.Unknown] = ("sticekrs_popup_Question Mark_icon", "EMOTICON_OBTAIN_POPUP_UNKOWN"),
        [EmoticonModel.ObtainabilityType.Gacha] = ("sticekrs_popup_gatcha_icon", "EMOTICON_OBTAIN_POPUP_GACHA"),
        [EmoticonModel.ObtainabilityType.Game] = ("sticekrs_popup_games_icon", "EMOTICON_OBTAIN_POPUP_GAME"),
        [EmoticonModel.ObtainabilityType.Mission] = ("sticekrs_popup_mission_icon", "EMOTICON_OBTAIN_POPUP_MISSION"),
        [EmoticonModel.ObtainabilityType.Achievement] = ("sticekrs_popup_achivment_icon", "EMOTICON_OBTAIN_POPUP_ACHIEVEMENT"),
        [EmoticonModel.ObtainabilityType.Gift] = ("sticekrs_popup_present_icon", "EMOTICON_OBTAIN_POPUP_PRESENT"),
        [EmoticonModel.ObtainabilityType.CoinHunt] = ("sticekrs_popup_serch_icon", "EMOTICON_OBTAIN_POPUP_COINHUNT"),
    };

    [Bind] private Label m_titleLabel = null!;
    [Bind] private SpriteWidget m_obtainabilityIcon = null!;

    protected override void OnShow(string? param)
    {
        if (string.IsNullOrEmpty(param))
        {
            App.Log.Warning("[EmoticonObtainPopu] No parameter, nothing to show.");
            // Not while it is still being shown.
            Stage.Post(() => Close(canceled: true));
            return;
        }
        var parts = param.Split('|');
        // A way that this client does not know is none that it could explain.
        var (icon, text) = WAYS[Enum.TryParse<EmoticonModel.ObtainabilityType>(parts[0], out var way) && WAYS.ContainsKey(way) ? way : EmoticonModel.ObtainabilityType.Unknown];
        HebrewInput.SetLabelReversed(parts.Length > 1 ? parts[1] : StringManager.Format(text), ref m_message);
        m_obtainabilityIcon.Name = icon;
        StringManager.SetText(m_titleLabel, "EMOTICON_OBTAIN_POPUP_TITLE");
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}
