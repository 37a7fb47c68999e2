namespace Nuvra.Activities.Runes;

/// <summary>What is painted on a stone. Two stones are a pair when both are equal.</summary>
public readonly record struct RunesType(RunesType.FamilyType Family, int Difficulty)
{
    public enum FamilyType
    {
        Blue = 0,
        Red = 1,
        Yellow = 2,
        Green = 3,
    }
}
