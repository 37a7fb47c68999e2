using System.Text;

namespace Nuvra.Protocol;

/// <summary>
/// The lz-string compression in its UTF-16 form: every character carries 15 bits, moved up by 32 so that it prints.
/// </summary>
public static class LzString
{
    /// <summary>A longer text is refused: some few characters could otherwise unfold to fill the memory.</summary>
    public const int LongestText = 32 << 20;

    private const int BitsPerCharacter = 15;
    private const int Offset = 32;

    // The first codes of every text.
    private const int NewByte = 0;
    private const int NewCharacter = 1;
    private const int End = 2;

    public static string Compress(string text)
    {
        var writer = new BitWriter();
        // By the code of what came before and the next character, in one number: a pair takes three times as long to find.
        var codes = new Dictionary<long, int>();
        var unwritten = new HashSet<int>();
        var nextCode = 3;
        var width = 2;
        var untilWider = 2;
        var current = -1;
        var last = '\0';

        void Count()
        {
            if (--untilWider == 0)
                untilWider = 1 << width++;
        }

        void WriteCurrent()
        {
            if (unwritten.Remove(current))
            {
                // A code that stands for a single character comes with that character the first time.
                writer.Write(last < 256 ? NewByte : NewCharacter, width);
                writer.Write(last, last < 256 ? 8 : 16);
                Count();
            }
            else
                writer.Write(current, width);
            Count();
        }

        static long Pair(int before, char next) => (long)before << 16 | next;

        foreach (var character in text)
        {
            if (!codes.TryGetValue(Pair(-1, character), out var single))
            {
                codes[Pair(-1, character)] = single = nextCode++;
                unwritten.Add(single);
            }
            if (current < 0)
                current = single;
            else if (codes.TryGetValue(Pair(current, character), out var longer))
                current = longer;
            else
            {
                WriteCurrent();
                codes[Pair(current, character)] = nextCode++;
                current = single;
            }
            last = character;
        }
        if (current >= 0)
            WriteCurrent();
        writer.Write(End, width);
        return writer.Finish();
    }

    /// <summary>Fails with a <see cref="FormatException"/> for what was not compressed this way.</summary>
    public static string Decompress(string compressed)
    {
        if (compressed.Length == 0)
            return "";
        var reader = new BitReader(compressed);
        var result = new StringBuilder();
        var entries = new List<string> { "", "", "" };
        var width = 2;
        var untilWider = 2;
        string? previous = null;

        void Count()
        {
            if (--untilWider == 0)
                untilWider = 1 << width++;
        }

        while (true)
        {
            var code = reader.Read(width);
            if (code == End)
                return result.ToString();
            if (code is NewByte or NewCharacter)
            {
                entries.Add(((char)reader.Read(code == NewByte ? 8 : 16)).ToString());
                code = entries.Count - 1;
                Count();
            }
            string entry;
            if (code < entries.Count)
                entry = entries[code];
            else if (code == entries.Count && previous != null)
                entry = previous + previous[0];
            else
                throw new FormatException("The text is not compressed as expected");
            result.Append(entry);
            if (result.Length > LongestText)
                throw new FormatException("The compressed text is too long");
            if (previous != null)
                entries.Add(previous + entry[0]);
            Count();
            previous = entry;
        }
    }

    private sealed class BitWriter
    {
        private readonly StringBuilder m_text = new();
        private int m_value;
        private int m_bits;

        /// <summary>Lowest bit first.</summary>
        public void Write(int value, int width)
        {
            for (; width > 0; width--, value >>= 1)
            {
                m_value = m_value << 1 | value & 1;
                if (++m_bits == BitsPerCharacter)
                    Flush();
            }
        }

        public string Finish()
        {
            // Always at least one more bit, then a blank: so the published form ends.
            m_value <<= BitsPerCharacter - m_bits;
            Flush();
            return m_text.Append(' ').ToString();
        }

        private void Flush()
        {
            m_text.Append((char)(m_value + Offset));
            m_value = 0;
            m_bits = 0;
        }
    }

    private sealed class BitReader(string text)
    {
        private int m_index;
        private int m_bit = BitsPerCharacter;

        public int Read(int width)
        {
            var value = 0;
            for (var i = 0; i < width; i++)
            {
                if (m_index >= text.Length)
                    throw new FormatException("The compressed text ends too early");
                value |= (text[m_index] - Offset >> --m_bit & 1) << i;
                if (m_bit == 0)
                {
                    m_bit = BitsPerCharacter;
                    m_index++;
                }
            }
            return value;
        }
    }
}
