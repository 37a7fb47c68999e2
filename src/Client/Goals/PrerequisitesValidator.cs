namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: says whether a player may have or enter something. Everybody may.</summary>
public static class PrerequisitesValidator
{
    public static bool Validate(PrerequisiteModel[]? prerequisites) => true;
}
