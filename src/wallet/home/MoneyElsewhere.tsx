import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useSession } from '../../account/session'
import { dollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { useRp } from '../../redpacket/packets/useRp'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

/** Less is not worth a line. */
const A_CENT = 0.01

/** The user's money outside of the active wallet, so that the total does not count it. */
export function MoneyElsewhere() {
  const { navigate } = useNavigation()
  const inPackets = useRp((rp) => rp.balanceUsd + rp.lockedUsd)
  const inPerps = usePerpsEquity()
  const inOthers = useSession(({ wallet, wallets }) =>
    wallets.reduce((sum, { id, totalUsd = 0 }) => (id === wallet?.id ? sum : sum + totalUsd), 0),
  )
  return (
    <>
      <Place
        source="其他钱包另有 {amount}"
        usd={inOthers}
        onPress={() => navigate('WalletManage')}
      />
      <Place
        source="合约账户另有 {amount}"
        usd={inPerps}
        onPress={() =>
          navigate('Tabs', { screen: 'trade', params: { seg: 'perp', _ts: Date.now() } })
        }
      />
      <Place
        source="收到的红包另有 {amount}"
        usd={inPackets}
        onPress={() => navigate('MyRedpackets')}
      />
    </>
  )
}

function usePerpsEquity(): number {
  const wallet = useSession((session) => session.wallet)
  const address = wallet?.addresses?.EVM ?? ''
  // A payment into that account or out of it changes the total.
  const totalUsd = useSession((session) => session.totalUsd)
  const [held, setHeld] = useState<{ address: string; usd: number | null }>({
    address: '',
    usd: null,
  })
  const load = useCallback(() => {
    if (!address) return
    import('../../trade/exchange/equity')
      .then(({ equityOf }) => equityOf(address))
      .then(
        (usd) => setHeld({ address, usd }),
        () => {}, // what was known stays
      )
  }, [address, totalUsd])
  useFocusEffect(load)
  return (held.address === address ? held.usd : null) ?? wallet?.perpsUsd ?? 0
}

function Place({ source, usd, onPress }: { source: string; usd: number; onPress: () => void }) {
  const t = useT()
  if (!(usd >= A_CENT)) return null
  return (
    <Pressable role="button" hitSlop={6} onPress={onPress} style={styles.place}>
      <Text numberOfLines={1} style={styles.text}>
        {fmtT(t(source), { amount: dollars(usd) })}
      </Text>
      <Icon name="chevron-right" size={14} color={theme.color.muted} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  place: { flexDirection: 'row', alignItems: 'center', gap: 4, marginTop: 8 },
  text: { flexShrink: 1, fontSize: 13, color: theme.color.muted },
})
