/*
 * Shows one transaction as a card with its chain, a shortened hash and links to copy it or open it
 * in a block explorer. Tapping the hash and tapping the explorer link run the same handler. The
 * shortening is only for display: both actions use the full hash.
 */
import { StyleSheet, View } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { bothEnds } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { copyText } from '../../ui/copyText'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { ZelvCard } from '../../ui/walletKit'
import { cc } from '../../wallet/config/clientConfig'

/** Shows a transaction with links to the block explorer. */
export function TxRow({ chain, hash }: { chain: string; hash: string }) {
  const t = useT()

  const openExplorer = () => {
    // Read on each tap rather than while rendering, so the configuration in force at that moment
    // counts.
    const { explorers } = cc()
    // `chain` is an arbitrary string, so only own keys count. A plain lookup of "constructor"
    // would find an inherited function and build a nonsense address from it. For a chain without
    // an explorer, `page` is undefined and the tap does nothing.
    const page = Object.hasOwn(explorers, chain) ? explorers[chain] : undefined
    // Fails on devices without a browser.
    if (page) openUrl(page + hash).catch(() => {})
  }

  return (
    <ZelvCard style={{ gap: 10 }}>
      <View style={styles.row}>
        <Text style={styles.chain}>{getChain(chain)?.name ?? chain}</Text>
        <View style={[styles.badge, { backgroundColor: tc.buyTint }]}>
          <Text style={{ fontSize: 12, fontWeight: '700', color: tc.buyOnTint }}>
            {t('已上链')}
          </Text>
        </View>
      </View>
      <Text onPress={openExplorer} style={{ fontSize: 14, color: tc.sub }} testID="bridge-hash">
        {bothEnds(hash, 10, 8)}
      </Text>
      <View style={styles.links}>
        <LinkButton small label={t('复制')} onPress={() => void copyText(hash)} />
        <LinkButton
          small
          icon="external-link"
          label={t('在区块浏览器查看')}
          onPress={openExplorer}
        />
      </View>
    </ZelvCard>
  )
}

/**
 * The chain name may shrink, so a long one gives way to the badge. The links wrap onto a second
 * line if translations make them too wide.
 */
const styles = StyleSheet.create({
  row: { ...inRow, justifyContent: 'space-between', gap: 10 },
  chain: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: tc.text },
  badge: { borderRadius: TR.radius.chip, paddingHorizontal: 9, paddingVertical: 3 },
  links: { flexDirection: 'row', flexWrap: 'wrap', gap: 20 },
})
