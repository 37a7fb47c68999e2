namespace Nuvra.Client.Goals;

/// <summary>One condition or action of a zone's script. Its settings are a text: values in a fixed order with "|" between them.</summary>
public abstract class RuleBase : Component
{
    protected const char SEPARATOR = '|';

    /// <summary>What its kind is called in scripts.</summary>
    public abstract string nodeName { get; }

    /// <summary>The settings, for kinds that have any.</summary>
    protected virtual List<string> PackData() => [];

    protected virtual void UnpackData(string[] fields) { }

    public void SetDataString(string text) => UnpackData(text.Split(SEPARATOR));

    public string GetDataString() => string.Join(SEPARATOR, PackData());

    public virtual string GetDebugInfo() => $"{Object.Name} [{nodeName}] {GetDataString()}";

    /// <summary>One of the values; one that a script left out is empty.</summary>
    protected static string Field(string[] fields, int index) => index < fields.Length ? fields[index] : "";
}
