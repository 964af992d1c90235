import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { HongbaoCampaign } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

export type GateProps = {
  campaign: HongbaoCampaign
  onError: (text: string) => void
  reload: () => Promise<void>
}

type Props = { title: string; isMet?: boolean; isBarred?: boolean; children: ReactNode }

/** One condition of a campaign. */
export function GateCard({ title, isMet, isBarred, children }: Props) {
  const t = useT()
  return (
    <View
      style={[S.card, { gap: 10 }, isBarred && { borderWidth: 1, borderColor: theme.color.red }]}
    >
      <Text style={{ fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text }}>
        {t(title)}
        {isMet && <Text style={S.green}> ✓</Text>}
      </Text>
      {children}
    </View>
  )
}

export const GateText = ({ children }: { children: string }) => (
  <Text style={{ fontSize: 13, lineHeight: 20, color: theme.color.muted }}>{children}</Text>
)
