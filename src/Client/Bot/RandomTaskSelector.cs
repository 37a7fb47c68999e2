using Nuvra.Bot.Tasks;

namespace Nuvra.Bot;

/// <summary>Chooses what an automated player does next: some things often, others now and then, and nothing twice in a row.</summary>
public class RandomTaskSelector
{
    public readonly record struct TaskWeightTuple(float weight, BotTask task);

    private readonly List<TaskWeightTuple> m_tasks =
    [
        new(32, new IdleTask()),
        new(16, new MoveTask()),
        new(16, new SpeakTask()),
        new(8, new EmoteTask()),
        new(8, new EmoticonTask()),
        new(4, new EquipTask()),
        new(2, new OpenOtherPassportTask()),
        new(2, new OpenPassportTask()),
        new(2, new TravelByInteractionTask()),
        new(1, new TravelByMapTask()),
        new(1, new SelfieTask()),
    ];

    /// <param name="current">What was done last; none at the beginning.</param>
    public BotTask SelectTask(BotTask? current)
    {
        var others = m_tasks.FindAll(entry => entry.task != current);
        var drawn = App.stage.Random.Range(0, others.Sum(static entry => entry.weight));
        var total = 0f;
        foreach (var (weight, task) in others)
            if ((total += weight) >= drawn)
                return task;
        // The sum may have been rounded up.
        return others[^1].task;
    }
}
