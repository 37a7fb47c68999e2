using System.Numerics;
using System.Text;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>How values are spelled in the client's XML. -1 stands for the reader's default.</summary>
public class XmlSpellingTests
{
    [Theory]
    [InlineData("1,000", 1000, 1000)]
    [InlineData("(5)", -5, -5)]
    [InlineData("1.0", 1, 1)]
    [InlineData("1.5", -1, 1.5f)]
    [InlineData("9999999999", -1, 9999999999f)]
    [InlineData("abc", -1, -1)]
    [InlineData("", -1, -1)]
    public void Numbers_in_elements_are_forgiving(string text, int whole, float real)
    {
        var node = new XElement("node", new XElement("value", text));
        Assert.Equal((whole, real), (XMLHelper.GetChildInt(node, "value", -1), XMLHelper.GetChildFloat(node, "value", -1)));
    }

    [Theory]
    [InlineData("1, 2, 3", true)]
    [InlineData("1,2", false)]
    [InlineData("1,2,x", null)]
    public void Points_in_attributes_have_all_parts_or_are_not_read(string text, bool? isRead)
    {
        var node = new XElement("node", new XAttribute("at", text));
        if (isRead is { } known)
            Assert.Equal(known ? new Vector3(1, 2, 3) : new Vector3(7, 8, 9), XMLHelper.GetAttributeVector3(node, "at", 7, 8, 9));
        else
            Assert.Throws<FormatException>(() => XMLHelper.GetAttributeVector3(node, "at"));
    }

    [Fact]
    public void Colours_go_to_255_in_attributes_and_to_1_in_elements()
    {
        var node = new XElement("node", new XAttribute("tint", "255,0,0,51"), new XElement("tint", "1,0,0"));
        Assert.Equal((new Color(1, 0, 0, 0.2f), new Color(1, 0, 0)), (XMLHelper.GetAttributeColor(node, "tint"), XMLHelper.GetChildColor(node, "tint")));
    }

    [Fact]
    public void What_is_written_can_be_read()
    {
        var text = new StringBuilder();
        using (var writer = XmlWriter.Create(text, new XmlWriterSettings { OmitXmlDeclaration = true }))
        {
            writer.WriteStartElement("node");
            XMLHelper.PutChildEnum(writer, "curve", EasingType.OUT_BACK);
            XMLHelper.PutChildObject(writer, "size", 0.1f);
            XMLHelper.PutChildObject(writer, "on", true);
            XMLHelper.PutChildObject(writer, "name", "a<b");
            XMLHelper.PutChildObject(writer, "none", null);
            writer.WriteEndElement();
        }
        Assert.Equal("<node><curve>out_back</curve><size>0.1</size><on>true</on><name>a&lt;b</name><none /></node>", text.ToString());
        var node = XElement.Parse(text.ToString());
        Assert.Equal((EasingType.OUT_BACK, 0.1f, true, "a<b"),
            (XMLHelper.GetChildEnum<EasingType>(node, "curve"), XMLHelper.GetChildFloat(node, "size"), XMLHelper.GetChildBool(node, "on"), XMLHelper.GetChildString(node, "name")));
    }
}
