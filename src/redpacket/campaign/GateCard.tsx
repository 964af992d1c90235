/*
 * Draws the common frame for one condition of a campaign, with a check mark when it is met and a
 * red border when isBarred is set.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { HongbaoCampaign } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'

/**
 * An empty text for onError clears the last message.
 */
export type GateProps = {
  campaign: HongbaoCampaign
  onError: (text: string) => void
  reload: () => Promise<void>
}

/**
 * title is a key that GateCard translates, while children must be translated by the caller.
 */
type Props = { title: string; isMet?: boolean; isBarred?: boolean; children: ReactNode }

/** One condition of a campaign. */
export function GateCard({ title, isMet, isBarred, children }: Props) {
  const t = useT()
  return (
    <View style={[S.card, { gap: 10 }, isBarred && { borderWidth: 1, borderColor: color.red }]}>
      <Text style={{ fontFamily: ff.bodySemi, fontSize: 15, color: color.text }}>
        {t(title)}
        {isMet && <Text style={S.green}> ✓</Text>}
      </Text>
      {children}
    </View>
  )
}

export const GateText = ({ children }: { children: string }) => (
  <Text style={{ fontSize: 13, lineHeight: 20, color: color.muted }}>{children}</Text>
)
