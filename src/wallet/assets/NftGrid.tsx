import { Image } from 'expo-image'
import { Pressable, StyleSheet, View } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { LoadNote } from '../../ui/Note'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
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
  if (!nfts?.length) {
    return (
      <View style={S.card}>
        <LoadNote load={load} empty={t('暂无 NFT')} onRetry={onRetry} />
      </View>
    )
  }
  return (
    <View style={styles.grid}>
      {nfts.map((nft) => (
        <Pressable
          key={nftKey(nft)}
          style={styles.card}
          onPress={() => onOpen(nft)}
          accessibilityRole="button"
        >
          <Image
            alt=""
            source={nft.thumb || nft.image}
            cachePolicy="memory-disk"
            transition={120}
            contentFit="cover"
            style={styles.picture}
          />
          <View style={{ padding: 10, gap: 2 }}>
            <Text numberOfLines={1} style={{ fontFamily: theme.ff.bodySemi }}>
              {nft.name}
            </Text>
            <Text numberOfLines={1} style={{ fontSize: 12, color: theme.color.muted }}>
              {nft.collection || getChain(nft.chain)?.name || nft.chain}
            </Text>
          </View>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 12 },
  card: {
    width: '48.5%',
    borderRadius: theme.radius.lg,
    overflow: 'hidden',
    backgroundColor: theme.color.surface,
  },
  picture: { width: '100%', aspectRatio: 1, backgroundColor: theme.color.surface2 },
})
