export type Season = {
  code: string
  phase: 'ongoing' | 'upcoming' | 'ended'
  poolAmount: number
  poolToken: string
  poolChain: string
  startsAt: string
  endsAt: string
}

/** Each calendar month is a season with a name such as "2027-05". */
export function seasonOf(code: string, now: Date): Season {
  const start = new Date(`${code}-01`)
  const end = new Date(start)
  end.setUTCMonth(end.getUTCMonth() + 1)
  return {
    code,
    phase: end <= now ? 'ended' : start > now ? 'upcoming' : 'ongoing',
    poolAmount: 1000,
    poolToken: 'USDC',
    poolChain: 'BASE',
    startsAt: start.toISOString(),
    endsAt: end.toISOString(),
  }
}

/** Returns the current, the next and the last season. */
export const seasonsAt = (now: Date): Season[] =>
  [0, 1, -1].map((offset) => {
    const start = new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset))
    return seasonOf(start.toISOString().slice(0, 7), now)
  })
