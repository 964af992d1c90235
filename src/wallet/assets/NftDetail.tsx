/*
 * Shows one NFT in full: picture, name, collection, actions and technical details. Everything
 * comes from the item passed in; the component loads no further data about it and keeps no state.
 * Sending, receiving and going back are left to the parent's callbacks, while the contract address
 * is copied right here. Which buttons and rows appear depends on the item's transferable flag,
 * chain and family.
 */
import { Image } from 'expo-image'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { isAlive } from '../../chains/chainTable'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import type { NftItem } from '../balances/fetchBalances'
import { familyOf, WORDS } from '../nft/families'
import { copyContract, DetailSection } from './detailKit'

type Props = {
  nft: NftItem
  onBack: () => void
  onSend: (nft: NftItem) => void
  /**
   * Takes the chain key rather than the item, because receiving needs only an address on that
   * chain.
   */
  onReceive: (chain: string) => void
}

export function NftDetail({ nft, onBack, onSend, onReceive }: Props) {
  const t = useT()
  // Falls back to the raw chain key when the catalogue has no entry, so the network row never
  // stays blank for an unlisted chain.
  const chainName = getChain(nft.chain)?.name ?? nft.chain

  // The large picture prefers the full image and uses the thumbnail only if that is missing or
  // empty; the grid does the reverse. An item that cannot be transferred keeps a disabled button
  // in the same place, with its hint below if it has one. Receiving is offered independently of
  // that, as long as the chain is alive. The number row is limited to the EVM family, and the
  // contract label also follows the family.
  return (
    <View style={S.screen}>
      <WalletHeader title={nft.name ?? ''} onBack={onBack} />
      <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 32 }}>
        <Image
          alt=""
          source={nft.image || nft.thumb}
          cachePolicy="memory-disk"
          transition={150}
          contentFit="contain"
          style={styles.picture}
        />
        <Text style={styles.name}>{nft.name}</Text>
        <View style={styles.collection}>
          <ChainLogo chainKey={nft.chain} size={18} />
          <Text style={S.muted}>
            {[nft.collection || chainName, nft.tokenType].filter(Boolean).join(' · ')}
          </Text>
        </View>
        <View style={{ flexDirection: 'row', gap: 12, marginBottom: 8 }}>
          {nft.transferable ? (
            <GradientButton style={{ flex: 1 }} label={t('转出')} onPress={() => onSend(nft)} />
          ) : (
            <GradientButton disabled tone="quiet" label={t('暂不支持转出')} style={{ flex: 1 }} />
          )}
          {isAlive(nft.chain) && (
            <GradientButton
              tone="quiet"
              style={{ flex: 1 }}
              label={t('接收')}
              onPress={() => onReceive(nft.chain)}
            />
          )}
        </View>
        {!nft.transferable && !!nft.transferHint && (
          <Text style={S.emptyText}>{t(nft.transferHint)}</Text>
        )}
        <DetailSection title={t('详情')}>
          <Row label={t('网络')}>
            <ChainLogo chainKey={nft.chain} size={18} />
            <Text>{chainName}</Text>
          </Row>
          <Row label={t('标准')}>
            <Text>{nft.tokenType}</Text>
          </Row>
          <Row label={t(WORDS[familyOf(nft)].contract)}>
            <Text role="button" onPress={() => void copyContract(nft.contract ?? '')}>
              {`${shortAddress(nft.contract ?? '', 12)} · ${t('复制')}`}
            </Text>
          </Row>
          {nft.family === 'EVM' && (
            <Row label={t('编号')}>
              <OneLine ellipsizeMode="middle" style={{ flexShrink: 1 }}>
                #{nft.tokenId}
              </OneLine>
            </Row>
          )}
        </DetailSection>
        {!!nft.description && (
          <DetailSection title={t('说明')}>
            <Text style={{ paddingVertical: 10, lineHeight: 21 }}>{nft.description}</Text>
          </DetailSection>
        )}
      </ScrollView>
    </View>
  )
}

/**
 * Puts a muted label on the left and any content on the right. The value side may shrink, which
 * lets a long token number be cut in the middle instead of pushing past the edge of the card.
 */
function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.row}>
      <Text style={S.muted}>{label}</Text>
      <View style={styles.value}>{children}</View>
    </View>
  )
}

/**
 * The fixed square keeps the layout from jumping when the picture arrives. Since the picture is
 * fitted with "contain", the background colour fills the space beside one that is not square.
 */
const styles = StyleSheet.create({
  picture: {
    width: '100%',
    aspectRatio: 1,
    borderRadius: theme.radius.xl,
    backgroundColor: color.surface2,
  },
  name: { fontFamily: ff.bold, fontSize: 20, color: color.text, marginTop: 14 },
  collection: { ...inRow, gap: 6, marginTop: 6, marginBottom: 16 },
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 20, paddingVertical: 10 },
  value: { ...inRow, gap: 6, flexShrink: 1, justifyContent: 'flex-end' },
})
