using System.Globalization;

namespace Nuvra.Client.Account;

/// <summary>Says under a field what to do about it.</summary>
public class FormFieldErrorWidget : Component
{
    private const float BACKGROUND_PADDING = 30;

    [Bind("Background")] private SpriteWidget m_background = null!;
    [Bind("Label")] private Label m_label = null!;

    public void Show(string message)
    {
        Object.Active = true;
        m_label.Text = message;
        m_label.LayOut();
        m_background.Size = m_background.Size with { X = m_label.Size.X + BACKGROUND_PADDING };
    }

    public void Hide() => Object.Active = false;
}

/// <summary>A date, chosen on three columns that are dragged.</summary>
public class DatePicker : Component
{
    private const float ITEM_SIZE = 40;

    /// <summary>Seconds until the new labels stand where they belong.</summary>
    private const float CENTER_DELAY = 0.05f;

    private sealed record Column(SceneObject Grid, ScrollView ScrollView, List<Label> Labels);

    private Column m_day = null!;
    private Column m_month = null!;
    private Column m_year = null!;
    private Label m_template = null!;
    private DateTime m_selectedDate;
    private float m_centerTimer;

    public ScrollView ScrollDay => m_day.ScrollView;
    public ScrollView ScrollMonth => m_month.ScrollView;
    public ScrollView ScrollYear => m_year.ScrollView;

    public void Init()
    {
        m_day = Bind("DayPicker");
        m_month = Bind("MonthPicker");
        m_year = Bind("YearPicker");
        m_template = Object.Find("DatePickerLabel")!.Require<Label>();
    }

    public void OnShow()
    {
        m_selectedDate = App.Clock.Now.Date;
        Fill(m_day, 1, 31);
        Fill(m_month, 1, 12);
        Fill(m_year, m_selectedDate.Year - Config.Instance!.GetValue("age_max", 12), m_selectedDate.Year - Config.Instance.GetValue("age_min", 6));
        m_centerTimer = CENTER_DELAY;
    }

    public void OnHide()
    {
        m_centerTimer = 0;
        foreach (var column in new[] { m_day, m_month, m_year })
        {
            if (column.Grid.Get<EndlessList>() is { } list)
                column.Grid.Remove(list);
            column.Labels.ForEach(static label => label.Object.Destroy());
            column.Labels.Clear();
        }
    }

    /// <summary>The last day of the month stands for days that it does not have.</summary>
    public DateTime GetDate()
    {
        var (year, month) = (Read(m_year), Read(m_month));
        return new DateTime(year, month, Math.Min(Read(m_day), DateTime.DaysInMonth(year, month)));
    }

    protected override void OnFrameStep()
    {
        if (m_centerTimer <= 0 || (m_centerTimer -= App.Clock.Delta) > 0)
            return;
        Center(m_day, m_selectedDate.Day - 1);
        Center(m_month, m_selectedDate.Month - 1);
        Center(m_year, m_year.Labels.Count - 1);
    }

    private Column Bind(string name)
    {
        var picker = Object.Find(name)!;
        return new Column(picker.Find("Grid")!, picker.Find("ScrollView")!.Require<ScrollView>(), []);
    }

    private void Fill(Column column, int from, int to)
    {
        column.Grid.GetOrAdd<EndlessList>().ItemSize = ITEM_SIZE;
        for (var number = from; number <= to; number++)
        {
            var label = m_template.Object.Copy(column.Grid).Require<Label>();
            label.Object.Active = true;
            label.Object.SetLocal(default, System.Numerics.Quaternion.Identity, System.Numerics.Vector3.One);
            label.Text = label.Object.Name = number.ToString(CultureInfo.InvariantCulture);
            column.Labels.Add(label);
        }
        column.Grid.Require<Grid>().Arrange();
    }

    private static void Center(Column column, int label) => column.Grid.Require<CenterOnChild>().Center(column.Labels[label].Object, atOnce: true);

    private static int Read(Column column) => int.Parse(column.Grid.Require<CenterOnChild>().Centered!.Name, CultureInfo.InvariantCulture);
}

/// <summary>A small sum that keeps out whoever cannot read and count.</summary>
public class Captcha : Component
{
    [Bind("CaptchTitle")] private Label m_title = null!;
    [Bind("CaptchaQuestion")] private Label m_question = null!;
    [Bind("Answer")] private TextInput m_answer = null!;
    [Bind("CaptchaBackButton")] private Button m_back = null!;
    private int m_correctAnswer;

    public event Action? OnCorrectAnswerEvent;

    public void Init()
    {
        m_answer.NumbersOnly = true;
        m_answer.Submitted.Add(OnSubmit);
        m_back.Clicked.Add(OnBackButtonClicked);
    }

    public void Show()
    {
        Object.Active = true;
        var (a, b) = (Stage.Random.Range(0, 9), Stage.Random.Range(0, 9));
        m_correctAnswer = a + b;
        StringManager.SetText(m_title, "SCREEN_LOGIN__CAPTCHA_TITLE");
        m_question.Text = $"{a} + {b} = ?";
        m_answer.DefaultText = StringManager.Format("SCREEN_LOGIN__CAPTCHA_DEFAULT_TEXT");
        m_answer.ShowDefault();
    }

    public void OnSubmit()
    {
        if (!int.TryParse(m_answer.Text, CultureInfo.InvariantCulture, out var answer) || answer != m_correctAnswer)
        {
            Show();
            return;
        }
        OnCorrectAnswerEvent?.Invoke();
        Object.Active = false;
    }

    public void OnBackButtonClicked() => Object.Active = false;
}
