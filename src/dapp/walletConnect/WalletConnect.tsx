import { useFocusEffect, useNavigation } from '@react-navigation/native'
import * as Clipboard from 'expo-clipboard'
import { Image } from 'expo-image'
import { useCallback, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { ScannerModal } from '../../links/ScannerModal'
import { useParams } from '../../navigation/useParams'
import { truncateStart } from '../../platform/truncateStart'
import { showMessage } from '../../ui/dialogs'
import { EmptyState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { useBusy } from '../../ui/useBusy'
import { FieldLabel, GradientButton, st, ZelvCard } from '../../ui/walletKit'
import { originHostOf } from '../trustedHosts'
import { ProposalCard } from './ProposalCard'
import { usePairing } from './usePairing'
import { type Pairing, type Proposal, pairings } from './worker'

/** Connects DApps in other browsers or on other devices. */
export function WalletConnect() {
  const params = useParams('WalletConnect')
  const t = useT()
  const { goBack } = useNavigation()
  const address = useSession((session) => session.wallet?.addresses?.EVM)
  const { state, pair, done } = usePairing(params?.uri)
  const [sessions, setSessions] = useState<Pairing[]>([])
  const [scanning, setScanning] = useState(false)
  const { busy, run } = useBusy()

  const reload = useCallback(async () => {
    // Keep the displayed sessions if the request fails.
    await pairings.list().then(setSessions, () => {})
  }, [])
  useFocusEffect(useCallback(() => void reload(), [reload]))

  async function paste() {
    const text = (await Clipboard.getStringAsync().catch(() => '')).trim()
    const hint = t('请先在 dApp 上复制 WalletConnect 链接(wc: 开头)。')
    if (!text) void showMessage(t('剪贴板是空的'), hint)
    else if (/^wc:/i.test(text)) pair(text)
    else void showMessage(t('不是 WalletConnect 链接'), hint)
  }

  async function approve({ proposalId, dappName }: Proposal) {
    if (!address) return
    await pairings.approve(proposalId, address)
    done()
    await reload()
    void showMessage(t('已连接'), dispSym(dappName))
  }

  async function reject({ proposalId }: Proposal) {
    await pairings.reject(proposalId).catch(() => {}) // the proposal expires by itself
    done()
    goBack()
  }

  async function disconnect(topic: string) {
    await pairings.disconnect(topic).catch(() => {}) // the reloaded list shows the result
    await reload()
  }

  return (
    <Screen title="WalletConnect" style={st.screen}>
      <ScrollView contentContainerStyle={styles.page}>
        {(state.status === 'idle' || state.status === 'failed') && (
          <ZelvCard style={{ gap: 12 }}>
            <Text style={styles.title}>{t('连接 dApp')}</Text>
            <Text style={{ color: tc.sub, lineHeight: 20 }}>
              {t('在网页 dApp 上选择 WalletConnect,扫描其二维码即可连接。')}
            </Text>
            <GradientButton label={t('扫码连接')} onPress={() => setScanning(true)} />
            <GradientButton tone="quiet" label={t('粘贴链接')} onPress={() => void paste()} />
          </ZelvCard>
        )}
        {state.status === 'pairing' && (
          <ZelvCard style={styles.pairing}>
            <ActivityIndicator color={tc.btnBlue} />
            <Text style={{ color: tc.sub }}>{t('正在连接 dApp…')}</Text>
          </ZelvCard>
        )}
        {state.status === 'failed' && (
          <ZelvCard style={{ gap: 12 }}>
            <Text style={{ color: tc.sell, lineHeight: 20 }}>{state.reason}</Text>
            <GradientButton tone="quiet" label={t('返回')} onPress={goBack} />
          </ZelvCard>
        )}
        {state.status === 'proposed' && (
          <ProposalCard
            proposal={state.proposal}
            address={address ?? ''}
            busy={busy}
            onAnswer={(agreed) =>
              void run(() => (agreed ? approve : reject)(state.proposal), '失败')
            }
          />
        )}
        {sessions.length > 0 && (
          <View>
            <FieldLabel>{t('已连接的 dApp')}</FieldLabel>
            {sessions.map((session) => (
              <SessionRow
                key={session.topic}
                session={session}
                onDisconnect={() => void disconnect(session.topic)}
              />
            ))}
          </View>
        )}
        {state.status === 'idle' && sessions.length === 0 && (
          <EmptyState text={t('在 dApp 中选择 WalletConnect,扫码即可连接')} />
        )}
      </ScrollView>
      <ScannerModal
        visible={scanning}
        title="扫描 WalletConnect 二维码"
        onClose={() => setScanning(false)}
        onWalletConnect={pair}
        onResult={() =>
          void showMessage(
            t('不是 WalletConnect 二维码'),
            t('请扫描 dApp 上的 WalletConnect 二维码(wc: 开头)。'),
          )
        }
      />
    </Screen>
  )
}

type RowProps = { session: Pairing; onDisconnect: () => void }

function SessionRow({ session: { name, url, icon }, onDisconnect }: RowProps) {
  const t = useT()
  return (
    <View style={styles.session}>
      {!!icon && <Image alt="" source={{ uri: icon }} style={styles.icon} />}
      <View style={{ flex: 1, minWidth: 0 }}>
        <OneLine style={{ color: tc.text, fontWeight: '600' }}>{dispSym(name)}</OneLine>
        <Text {...truncateStart} style={[truncateStart.style, { color: tc.sub, fontSize: 12 }]}>
          {originHostOf(url) || '-'}
        </Text>
      </View>
      <Touch onPress={onDisconnect} hitSlop={8}>
        <Text style={{ color: tc.sell, fontWeight: '600' }}>{t('断开')}</Text>
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 32, gap: 14 },
  title: { fontSize: 18, fontWeight: '800', color: tc.text },
  pairing: { alignItems: 'center', gap: 12, paddingVertical: 32 },
  session: { ...inRow, gap: 12, minHeight: 60 },
  icon: { width: 36, height: 36, borderRadius: 8 },
})
