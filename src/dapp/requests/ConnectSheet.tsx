/*
 * Asks for consent before a site is connected and lists the addresses that the prompt carries.
 * Each key of `addresses` becomes a line, with its logo and name taken from `FAMILY_LABELS`.
 * Connecting answers `true`, while refusing and closing the sheet both answer `false`, so a
 * dismissed sheet doesn't count as consent.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { recognizableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { ff, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import type { Family } from '../protocol'
import { AnswerButtons } from './AnswerButtons'
import type { ConnectPrompt } from './connectPrompts'
import { SiteSheet } from './SiteSheet'

type Props = { prompt: ConnectPrompt; onAnswer(agreed: boolean): void }

/** Asks whether a site may see the wallet's addresses. */
export function ConnectSheet({ prompt, onAnswer }: Props) {
  const t = useT()
  // The prompt alone decides which lines appear. With addresses for `evm` and `sol`, the sheet
  // shows two lines and doesn't mention the other families.
  const { host, addresses } = prompt
  // The buttons stay outside the scroll area, so they remain in reach when the list is long.
  // Nothing has to load here, so no `disabled` is passed, but `AnswerButtons` still holds back the
  // connect button for its 500 milliseconds.
  return (
    <SiteSheet
      host={host}
      title={t('连接请求')}
      source={(name) => name}
      onClose={() => onAnswer(false)}
    >
      <ScrollView style={{ flexShrink: 1 }}>
        <Text style={styles.text}>
          {t('这个网站想查看你的钱包地址和余额,并在之后向你发起签名请求。')}
        </Text>
        <View style={[styles.box, { backgroundColor: tc.card }]}>
          <Text style={{ fontSize: 13, color: tc.sub }}>{t('将共享的地址')}</Text>
          {(Object.keys(addresses) as Family[]).map((family) => (
            <View key={family} style={styles.line}>
              <ChainLogo chainKey={FAMILY_LABELS[family].logo} size={20} />
              <Text style={{ flex: 1, fontSize: 14, color: tc.text }}>
                {FAMILY_LABELS[family].name}
              </Text>
              <Text style={styles.address}>{recognizableAddress(addresses[family] ?? '')}</Text>
            </View>
          ))}
        </View>
        <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
          {t('连接不会转走你的资产,每次签名和转账仍需你单独确认。只连接你信任的网站。')}
        </Text>
      </ScrollView>
      <AnswerButtons yes={t('连接')} no={t('拒绝')} onAnswer={onAnswer} />
    </SiteSheet>
  )
}

/** EVM networks share one address. */
const FAMILY_LABELS: Record<Family, { name: string; logo: string }> = {
  evm: { name: 'Ethereum, EVM', logo: 'ETH' },
  sol: { name: 'Solana', logo: 'SOL' },
  sui: { name: 'Sui', logo: 'SUI' },
  trx: { name: 'TRON', logo: 'TRX' },
  btc: { name: 'Bitcoin', logo: 'BTC' },
}

const styles = StyleSheet.create({
  text: { fontSize: 15, lineHeight: 22, color: tc.text },
  line: { ...inRow, gap: 8 },
  box: { gap: 10, marginVertical: 14, padding: 14, borderRadius: TR.radius.card },
  address: { fontFamily: ff.mono, fontSize: 12, lineHeight: 18, color: tc.text },
})
