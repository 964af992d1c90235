export type Season = {
  code: string
  phase: 'ongoing' | 'upcoming' | 'ended'
  poolAmount: number
  poolToken: string
  poolChain: string
  startsAt: string
  endsAt: string
}

/** Every calendar month is a season: the running one, the next and the last. */
export function seasonsAt(now: Date): Season[] {
  const firstOfMonth = (offset: number) =>
    new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset))

  const season = (phase: Season['phase'], offset: number): Season => {
    const start = firstOfMonth(offset)
    return {
      code: start.toISOString().slice(0, 7),
      phase,
      poolAmount: 1000,
      poolToken: 'USDC',
      poolChain: 'BASE',
      startsAt: start.toISOString(),
      endsAt: firstOfMonth(offset + 1).toISOString(),
    }
  }
  return [season('ongoing', 0), season('upcoming', 1), season('ended', -1)]
}
