export type Season = {
  code: string
  title: string
  titleEn: string
  phase: 'ongoing' | 'upcoming' | 'ended'
  poolAmount: number
  poolToken: string
  poolChain: string
  startsAt: string
  endsAt: string
}

const monthName = (lang: string, month: Date) =>
  month.toLocaleDateString(lang, { month: 'long', timeZone: 'UTC' })

/** Every calendar month is a season: the running one, the next and the last. */
export function seasonsAt(now: Date): Season[] {
  const firstOfMonth = (offset: number) =>
    new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset))

  const season = (phase: Season['phase'], offset: number): Season => {
    const start = firstOfMonth(offset)
    return {
      code: start.toISOString().slice(0, 7),
      title: `${monthName('zh-CN', start)}空投`, // not shown: readers of other languages get `titleEn`
      titleEn: `${monthName('en-US', start)} airdrop`,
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
