import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { Rp } from '../../api/redpacket'
import { normalAddress } from '../../chains/tokenKeys'
import { recognizableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { FailedNote } from '../../ui/Note'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { walletWith } from '../usePayee'

type Props = {
  chain: string
  /** The active wallet's; empty when it has none on this chain. */
  current: string
}

/** Where a withdrawal goes: to the active wallet. A tap on another makes that one active. */
export function AddressList({ chain, current }: Props) {
  const t = useT()
  const wallets = useSession((session) => session.wallets)
  const { load, retry } = useLoad(chain, () => Rp.addresses(chain))

  if (!current && load.status === 'loading') return <Spinner />
  if (!current && load.status === 'failed') {
    return <FailedNote text={t('钱包地址加载失败')} onRetry={() => void retry()} />
  }
  if (!current) {
    return (
      <Text style={S.emptyText}>
        {t('当前钱包在这条链上还没有地址,请先切换到有该链地址的钱包')}
      </Text>
    )
  }

  const { addresses = [], tooNew = [] } = answerOf(load) ?? {}
  const all = [...addresses, current].filter(
    (address, index, list) => list.findIndex((other) => isSame(other, address)) === index,
  )
  const row = (address: string) => {
    const owner = walletWith(wallets, address)
    const isCurrent = isSame(address, current)
    return (
      <Pressable
        key={address}
        role="button"
        disabled={isCurrent || !owner}
        onPress={() => owner && void useSession.getState().switchWallet(owner.id)}
        style={[styles.row, isCurrent && styles.current]}
      >
        <View style={{ flex: 1 }}>
          {!!owner?.label && <Text style={S.label}>{owner.label}</Text>}
          <Text style={styles.address}>{recognizableAddress(address)}</Text>
          {tooNew.some((one) => isSame(one, address)) && (
            <Text style={styles.mark}>{t('新钱包,满 24 小时后才能收款')}</Text>
          )}
        </View>
        <Text style={styles.mark}>{t(isCurrent ? '当前钱包' : '切换')}</Text>
      </Pressable>
    )
  }

  return (
    <View style={{ gap: 8 }}>
      <Text style={S.label}>{t('收款钱包')}</Text>
      {all.map(row)}
    </View>
  )
}

const isSame = (one: string, other: string) => normalAddress(one) === normalAddress(other)

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: theme.radius.md,
    borderWidth: 1,
    borderColor: theme.color.surface2,
    backgroundColor: theme.color.surface2,
  },
  current: { borderColor: theme.color.primary },
  address: { fontFamily: theme.ff.mono, fontSize: 13, color: theme.color.text },
  mark: { fontSize: 12, color: theme.color.muted },
})
