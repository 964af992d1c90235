import { ScrollView } from 'react-native'
import type { LeaderboardRow } from '../../../api/social'
import type { LangCode } from '../../../i18n/i18n'
import { BestTradeHero } from './BestTradeHero'

type Props = {
  rows: readonly LeaderboardRow[]
  lang: LangCode
  onRow: (row: LeaderboardRow) => void
  onToken?: (row: LeaderboardRow) => void
}

/** The best trades side by side; nothing without any. */
export function BestTradeCarousel({ rows, lang, onRow, onToken }: Props) {
  if (rows.length === 0) return null
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={{ gap: 10, paddingHorizontal: 12 }}
    >
      {rows.map((row, index) => (
        <BestTradeHero
          key={`bt-${index}`}
          row={row}
          lang={lang}
          width={260}
          onPress={() => onRow(row)}
          onToken={onToken && (() => onToken(row))}
        />
      ))}
    </ScrollView>
  )
}
