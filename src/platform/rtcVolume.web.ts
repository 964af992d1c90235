/**
 * Polls the loudness of the followed streams on a timer and reports them in one call. Following a
 * uid again replaces its source and analyser, and a stream that is null or has no audio track only
 * drops them. The meters share one sample buffer, which works because they are read one after
 * another.
 */
const EVERY_MS = 300

type Meter = { analyser: AnalyserNode; source: MediaStreamAudioSourceNode }

/** Measures how loud each stream is, 0 to 255. */
export function measureVolume(onVolume: (speakers: { uid: number; volume: number }[]) => void) {
  const audio = new AudioContext()
  const meters = new Map<number, Meter>()
  const samples = new Uint8Array(512)

  const volumeOf = ({ analyser }: Meter) => {
    analyser.getByteTimeDomainData(samples)
    // Silence is 128, so the samples 100 and 150 give 28, reported as 56. A sample of 0 would give
    // 256, hence the cap.
    const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample - 128)), 0)
    return Math.min(255, loudest * 2)
  }

  const timer = setInterval(() => {
    // Browsers start it only after the first tap.
    if (audio.state === 'suspended' && navigator.userActivation?.hasBeenActive !== false) {
      audio.resume().catch(() => {}) // It may be closed by now.
    }
    onVolume([...meters].map(([uid, meter]) => ({ uid, volume: volumeOf(meter) })))
  }, EVERY_MS)

  return {
    follow(uid: number, stream: MediaStream | null) {
      meters.get(uid)?.source.disconnect()
      meters.delete(uid)
      if (!stream?.getAudioTracks().length) return
      const source = audio.createMediaStreamSource(stream)
      const analyser = audio.createAnalyser()
      analyser.fftSize = samples.length
      source.connect(analyser)
      meters.set(uid, { analyser, source })
    },
    stop() {
      clearInterval(timer)
      void audio.close()
    },
  }
}
