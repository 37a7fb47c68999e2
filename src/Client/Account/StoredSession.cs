using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Account;

/// <summary>An account that was logged in on this device.</summary>
public sealed class StoredSession : DataModel
{
    /// <summary>Letters of a name that a player chose; those of guests are hardly ever so short.</summary>
    private const int LONGEST_CHOSEN_NAME = 8;

    public StoredSession() => sid = Now().ToString(CultureInfo.InvariantCulture);

    public string sid { get; private set; }
    public string username { get; set; } = "";
    public string password { get; set; } = "";

    /// <summary>The password is kept, and the avatar logs in without being asked.</summary>
    public bool rememberAvatar { get; set; }
    public bool rememberPassword { get; set; }

    /// <summary>The player has not chosen a password yet.</summary>
    public bool isGuest { get; set; }

    /// <summary>Last login, as a file time.</summary>
    public long lastAccess { get; set; }

    /// <summary>Kept in a file of its own.</summary>
    public StoredAppearance appearance { get; set; } = new();

    public override string defaultNodeName => "session";

    /// <summary>The present moment in the form that the file keeps.</summary>
    public static long Now() => App.Clock.UtcNow.ToFileTimeUtc();

    public override void FromXML(XElement node)
    {
        sid = XMLHelper.GetChildString(node, "sid", "")!;
        username = XMLHelper.GetChildString(node, "username", "")!;
        rememberPassword = XMLHelper.GetChildBool(node, "remember");
        rememberAvatar = XMLHelper.GetChildBool(node, "stored");
        lastAccess = XMLHelper.GetChildLong(node, "access");
        // Files of earlier versions don't say it.
        isGuest = XMLHelper.GetChildBool(node, "guest", username.Length > LONGEST_CHOSEN_NAME);
        password = rememberAvatar ? XMLHelper.GetChildString(node, "password", "")! : "";
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "sid", sid);
        XMLHelper.PutChildObject(writer, "username", username);
        XMLHelper.PutChildObject(writer, "remember", rememberPassword);
        XMLHelper.PutChildObject(writer, "stored", rememberAvatar);
        XMLHelper.PutChildObject(writer, "access", lastAccess);
        if (rememberAvatar)
            XMLHelper.PutChildObject(writer, "password", password);
        XMLHelper.PutChildObject(writer, "guest", isGuest);
    }
}
