/*
 * Shows the wallet's NFTs as a grid of two columns, or the state of the load when there is nothing
 * to list. The parent owns the load and the retry; a press on a card hands its item to onOpen.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, S, theme } from '../../ui/theme'
import { answerOf, type Load } from '../../ui/useLoad'
import type { NftItem } from '../balances/fetchBalances'
import { nftKey } from './useNfts'

type Props = {
  load: Load<NftItem[]>
  onRetry: () => void
  onOpen: (nft: NftItem) => void
}

export function NftGrid({ load, onRetry, onOpen }: Props) {
  const t = useT()
  const nfts = answerOf(load)
  // Covers both no answer yet and an empty answer. LoadState receives the load itself and can tell
  // these cases apart.
  if (!nfts?.length) {
    return (
      <View style={S.card}>
        <LoadState load={load} empty={t('暂无 NFT')} onRetry={onRetry} />
      </View>
    )
  }
  // Cards prefer the small thumbnail and take the full image only without one. The second line
  // falls back from collection to chain name to chain key.
  return (
    <View style={styles.grid}>
      {nfts.map((nft) => (
        <Touch key={nftKey(nft)} style={styles.card} onPress={() => onOpen(nft)}>
          <Image
            alt=""
            source={nft.thumb || nft.image}
            cachePolicy="memory-disk"
            transition={120}
            contentFit="cover"
            style={styles.picture}
          />
          <View style={{ padding: 10, gap: 2 }}>
            <OneLine style={{ fontFamily: ff.bodySemi }}>{nft.name}</OneLine>
            <OneLine style={S.small}>
              {nft.collection || getChain(nft.chain)?.name || nft.chain}
            </OneLine>
          </View>
        </Touch>
      ))}
    </View>
  )
}

/**
 * Two cards take 97% of the width, and space-between turns the remaining 3% into the column gap. A
 * single card in the last row stays on the left.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 12 },
  card: {
    width: '48.5%',
    borderRadius: theme.radius.lg,
    overflow: 'hidden',
    backgroundColor: color.surface,
  },
  picture: { width: '100%', aspectRatio: 1, backgroundColor: color.surface2 },
})
