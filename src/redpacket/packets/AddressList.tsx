import { StyleSheet, View } from 'react-native'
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

type Props = {
  chain: string
  /** The active wallet's; empty when it has none on this chain. */
  current: string
}

/** Where a withdrawal goes: to the active wallet. The others tell which one to switch to. */
export function AddressList({ chain, current }: Props) {
  const t = useT()
  const wallets = useSession((session) => session.wallets)
  const { load, retry } = useLoad(chain, async () => (await Rp.addresses(chain)).addresses ?? [])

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

  const others = uniqueAddresses([current, ...(answerOf(load) ?? [])]).slice(1)
  const ownerOf = (address: string) =>
    wallets.find(({ addresses }) =>
      Object.values(addresses ?? {}).some((own) => normalAddress(own) === normalAddress(address)),
    )?.label
  const row = (address: string, mark: string) => (
    <View key={address} style={[styles.row, address !== current && { opacity: 0.5 }]}>
      <View style={{ flex: 1 }}>
        {!!ownerOf(address) && <Text style={S.label}>{ownerOf(address)}</Text>}
        <Text style={styles.address}>{recognizableAddress(address)}</Text>
      </View>
      <Text style={styles.mark}>{t(mark)}</Text>
    </View>
  )

  return (
    <View style={{ gap: 8 }}>
      <Text style={S.label}>{t('收款钱包')}</Text>
      {row(current, '当前钱包')}
      {others.map((address) => row(address, '需切换钱包'))}
      {others.length > 0 && (
        <Text style={S.emptyText}>{t('想提取到其他地址,请先切换到该钱包')}</Text>
      )}
    </View>
  )
}

/** Each address once, in the order of the list. */
const uniqueAddresses = (addresses: readonly string[]): string[] =>
  addresses.filter((address, index) => {
    const isSame = (other: string) => normalAddress(other) === normalAddress(address)
    return addresses.findIndex(isSame) === index
  })

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: theme.radius.md,
    backgroundColor: theme.color.surface2,
  },
  address: { fontFamily: theme.ff.mono, fontSize: 13, color: theme.color.text },
  mark: { fontSize: 12, color: theme.color.muted },
})
