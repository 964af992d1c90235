import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { dispSym, getChains } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { ZelvCard } from '../../ui/walletKit'
import { AnswerButtons } from '../requests/AnswerButtons'
import { AddressValue } from '../requests/DetailRow'
import { originHostOf } from '../trustedHosts'
import type { Proposal } from './worker'

const MAX_CHAINS = 8

type Props = {
  proposal: Proposal
  address: string
  busy: boolean
  onAnswer: (agreed: boolean) => void
}

export function ProposalCard({ proposal, address, busy, onAnswer }: Props) {
  const t = useT()
  const { dappName, dappUrl, dappIcon, chains } = proposal
  return (
    <ZelvCard style={styles.card}>
      {!!dappIcon && <Image alt="" source={{ uri: dappIcon }} style={styles.icon} />}
      <Text style={styles.name}>{dispSym(dappName)}</Text>
      <Text style={{ color: tc.sub, textAlign: 'center' }}>{originHostOf(dappUrl) || '-'}</Text>
      <Text style={[styles.note, { color: tc.warnText }]}>
        {t('通过 WalletConnect 连接,网址由对方填写,无法核实')}
      </Text>
      <Text style={{ color: tc.text }}>{t('请求连接你的钱包')}</Text>
      {chains.length > 0 && (
        <View style={styles.chains}>
          {chains.slice(0, MAX_CHAINS).map((id) => (
            <View key={id} style={[styles.chain, { backgroundColor: tc.chipBg }]}>
              <Text style={{ color: tc.chipText, fontSize: 12 }}>
                {getChains().find(({ chainId }) => chainId === Number(id))?.name ?? `Chain ${id}`}
              </Text>
            </View>
          ))}
        </View>
      )}
      <View style={[styles.address, { backgroundColor: tc.surface }]}>
        <Text style={{ color: tc.sub, fontSize: 12 }}>{t('授权地址')}</Text>
        <AddressValue address={address} />
      </View>
      <View style={{ alignSelf: 'stretch' }}>
        <AnswerButtons yes={t('连接')} no={t('拒绝')} busy={busy} onAnswer={onAnswer} />
      </View>
      <Text style={[styles.note, { color: tc.sub }]}>
        {t('连接后,dApp 发起的每笔签名 / 交易都需你用 Face ID 确认。')}
      </Text>
    </ZelvCard>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 12, paddingVertical: 24 },
  icon: { width: 64, height: 64, borderRadius: 14 },
  name: { fontSize: 20, fontWeight: '800', textAlign: 'center', color: tc.text },
  chains: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 6 },
  chain: { borderRadius: 999, paddingHorizontal: 10, paddingVertical: 4 },
  address: { alignSelf: 'stretch', borderRadius: 10, padding: 12, gap: 4 },
  note: { fontSize: 12, lineHeight: 18, textAlign: 'center' },
})
