using System.Buffers.Binary;
using Concentus;
using Concentus.Enums;

namespace Nuvra.Engine;

/// <summary>
/// How a sound lies in a package. Short ones keep their samples: they would gain little and lose the edge of their attack.
/// Long ones are packed by Opus, and stay so until they are heard.
/// </summary>
public static class SoundCodec
{
    private const int HeaderLength = 12;
    private const float ShortSeconds = 2;

    /// <summary>Bits a second for each channel.</summary>
    private const int BitRate = 36_000;

    /// <summary>How hard the encoder tries, from 0 to 10. 10 would take half as long again to save a tenth of the bits.</summary>
    private const int Complexity = 1;

    /// <summary>Parts of a second in a packet, and packets of the end that go before the beginning: music goes round without a seam.</summary>
    private const int PacketsPerSecond = 50;
    private const int LeadIn = 10;
    private const int LargestPacket = 1275;

    private enum Form : byte
    {
        Plain = 0,
        Opus = 1,
    }

    public static byte[] Encode(Sound sound)
    {
        var isPlain = sound.Length <= ShortSeconds || !IsPackable(sound.Rate);
        var body = isPlain ? Fold(sound.GetSamples(), sound.Channels) : sound.Packed ?? Pack(sound);
        var data = new byte[HeaderLength + body.Length];
        data[0] = (byte)(isPlain ? Form.Plain : Form.Opus);
        data[1] = (byte)sound.Channels;
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(4), sound.Rate);
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(8), sound.Frames);
        body.CopyTo(data.AsSpan(HeaderLength));
        return data;
    }

    /// <summary>Fails with an <see cref="InvalidDataException"/> where the data is no sound.</summary>
    public static Sound Decode(ReadOnlySpan<byte> data)
    {
        if (data.Length < HeaderLength)
            throw new InvalidDataException($"{data.Length} bytes are no sound");
        var (form, channels) = ((Form)data[0], data[1]);
        var rate = BinaryPrimitives.ReadInt32LittleEndian(data[4..]);
        var frames = BinaryPrimitives.ReadInt32LittleEndian(data[8..]);
        if (!Enum.IsDefined(form) || channels is not (1 or 2) || rate is < 8000 or > 48000 || frames < 0)
            throw new InvalidDataException($"A sound of form {data[0]} with {channels} channels, {rate} samples a second and {frames} samples cannot be");
        var body = data[HeaderLength..];
        if (form == Form.Plain)
            return body.Length == frames * 2L * channels
                ? new Sound(Unfold(body, channels), channels, rate)
                : throw new InvalidDataException($"A sound of {frames} samples has {data.Length} bytes");
        if (!IsPackable(rate) || CountPackets(body) != PacketCount(frames, rate))
            throw new InvalidDataException($"A sound of {frames} samples has {data.Length} bytes");
        return new Sound(body.ToArray(), frames, channels, rate);
    }

    /// <summary>
    /// Only what nobody would expect of each sample, the lower bytes of all first: a package compresses that to little more
    /// than half.
    /// </summary>
    private static byte[] Fold(short[] samples, int channels)
    {
        var body = new byte[samples.Length * 2];
        for (var i = 0; i < samples.Length; i++)
        {
            var surprise = (short)(samples[i] - Expect(samples, i, channels));
            // The sign goes into the lowest bit, so that small numbers below 0 have small bytes, too.
            var folded = surprise << 1 ^ surprise >> 15;
            (body[i], body[i + samples.Length]) = ((byte)folded, (byte)(folded >> 8));
        }
        return body;
    }

    private static short[] Unfold(ReadOnlySpan<byte> body, int channels)
    {
        var samples = new short[body.Length / 2];
        for (var i = 0; i < samples.Length; i++)
        {
            var folded = body[i] | body[i + samples.Length] << 8;
            samples[i] = (short)((folded >> 1 ^ -(folded & 1)) + Expect(samples, i, channels));
        }
        return samples;
    }

    /// <summary>Where a sample lies if the sound goes on as straight as between the two before.</summary>
    private static int Expect(short[] samples, int i, int channels) =>
        (i < channels ? 0 : samples[i - channels] * 2) - (i < channels * 2 ? 0 : samples[i - channels * 2]);

    /// <summary>The samples of a packed sound.</summary>
    internal static short[] Unpack(Sound sound)
    {
        var (channels, packet) = (sound.Channels, sound.Rate / PacketsPerSecond);
        var decoder = OpusCodecFactory.CreateDecoder(sound.Rate, channels);
        var samples = new short[sound.Frames * channels];
        var heard = new short[packet * channels];
        // Whatever the decoder makes of the packets: their number is known to be right, and too few samples end in silence.
        var place = -(LeadIn * packet + Delay(sound.Rate)) * channels;
        for (var rest = sound.Packed.AsSpan(); rest.Length > 0;)
        {
            var length = BinaryPrimitives.ReadUInt16LittleEndian(rest);
            try
            {
                decoder.Decode(rest.Slice(2, length), heard, packet);
            }
            catch (OpusException)
            {
                heard.AsSpan().Clear();
            }
            rest = rest[(2 + length)..];
            var from = Math.Max(0, -place);
            var count = Math.Min(heard.Length, samples.Length - place) - from;
            if (count > 0)
                heard.AsSpan(from, count).CopyTo(samples.AsSpan(place + from));
            place += heard.Length;
        }
        return samples;
    }

    private static byte[] Pack(Sound sound)
    {
        var (samples, channels, packet) = (sound.GetSamples(), sound.Channels, sound.Rate / PacketsPerSecond);
        var encoder = OpusCodecFactory.CreateEncoder(sound.Rate, channels, OpusApplication.OPUS_APPLICATION_AUDIO);
        (encoder.Bitrate, encoder.Complexity) = (BitRate * channels, Complexity);
        var packed = new MemoryStream();
        var part = new short[packet * channels];
        var bytes = new byte[LargestPacket + 2];
        var place = samples.Length - LeadIn * packet * channels % samples.Length;
        for (var count = PacketCount(sound.Frames, sound.Rate); count > 0; count--)
        {
            for (var i = 0; i < part.Length; i++)
            {
                part[i] = samples[place];
                place = place + 1 == samples.Length ? 0 : place + 1;
            }
            var length = encoder.Encode(part, packet, bytes.AsSpan(2), LargestPacket);
            BinaryPrimitives.WriteUInt16LittleEndian(bytes, (ushort)length);
            packed.Write(bytes, 0, length + 2);
        }
        return packed.ToArray();
    }

    private static bool IsPackable(int rate) => rate is 8000 or 12000 or 16000 or 24000 or 48000;

    /// <summary>Samples by which the codec comes late: 6.5 ms.</summary>
    private static int Delay(int rate) => rate * 13 / 2000;

    private static int PacketCount(int frames, int rate) => LeadIn + (frames + Delay(rate) + rate / PacketsPerSecond - 1) / (rate / PacketsPerSecond);

    /// <summary>-1 where the last one is cut off.</summary>
    private static int CountPackets(ReadOnlySpan<byte> packed)
    {
        var count = 0;
        for (; packed.Length > 0; count++)
        {
            var length = packed.Length < 2 ? ushort.MaxValue : BinaryPrimitives.ReadUInt16LittleEndian(packed);
            if (length > packed.Length - 2)
                return -1;
            packed = packed[(2 + length)..];
        }
        return count;
    }
}
