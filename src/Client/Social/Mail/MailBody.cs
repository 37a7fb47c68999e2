namespace Nuvra.Client.Social;

/// <summary>What a letter says: its text, and a postcard of ours by its number, a photo by its guid, or neither.</summary>
/// <param name="ImageType">Says which: <see cref="MailMessageManager.DEFAULT_IMAGE_TYPE"/>, <see cref="MailMessageManager.CUSTOMIZED_IMAGE"/> or nothing.</param>
public readonly record struct MailBody(string ImageType, string Text, string ImageId)
{
    /// <summary>Reads a letter as it travels. The text may hold the sign between the parts.</summary>
    public static MailBody Read(string body)
    {
        var (first, last) = (body.IndexOf(MailMessageManager.MESSAGE_BODY_DELIMITER), body.LastIndexOf(MailMessageManager.MESSAGE_BODY_DELIMITER));
        return first < 0 ? new(body, "", "")
            : first == last ? new(body[..first], body[(first + 1)..], "")
            : new(body[..first], body[(first + 1)..last], body[(last + 1)..]);
    }

    public override string ToString() => string.Join(MailMessageManager.MESSAGE_BODY_DELIMITER, ImageType, Text, ImageId);
}
