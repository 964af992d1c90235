/*
 * Lets the user send one NFT: pick a wallet, enter a recipient, see the fee, then confirm in a
 * sheet. `useNftTransfer` keeps the whole draft, and the form, the recipient field and the sheet
 * share that one object. The button calls `review`; the stage `checking` shows a spinner on it,
 * and `reviewing` opens the sheet.
 */
import { Image } from 'expo-image'
import { ScrollView, StyleSheet, View } from 'react-native'
import { ReadOnlyBanner } from '../../account/notices/ReadOnlyBanner'
import { dispSym, getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { ErrorText } from '../../ui/ErrorText'
import { Screen } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton, st, ZelvCard } from '../../ui/walletKit'
import type { NftItem } from '../balances/fetchBalances'
import type { FeeEstimate } from '../fees/estimateFee'
import { FeeCoinNotice } from '../fees/FeeCoinNotice'
import { WalletPicker } from '../pickers/WalletPicker'
import { useShowSent } from '../records/useShowSent'
import { feeText } from '../send/FeeNotice'
import { RecipientField } from '../send/RecipientField'
import { NftConfirmSheet } from './NftConfirmSheet'
import { useNftTransfer } from './useNftTransfer'

/** Sends one NFT of the active wallet. */
export function SendNft() {
  const t = useT()
  // Both the parameters and the NFT can be missing. The screen then shows a text instead of the
  // form.
  const { nft } = useParams('SendNft') ?? {}

  return (
    <Screen title={t('转移 NFT')} style={st.screen}>
      {nft ? (
        <TransferForm nft={nft} />
      ) : (
        <Text style={{ padding: 40, textAlign: 'center', color: tc.sub }}>{t('未选择 NFT')}</Text>
      )}
    </Screen>
  )
}

/**
 * A component of its own, because the transfer hook needs an NFT and hooks can't be called
 * conditionally.
 */
function TransferForm({ nft }: { nft: NftItem }) {
  const t = useT()
  const draft = useNftTransfer(nft, useShowSent('replace'))

  // The error and the button sit outside the scroll view, so they don't scroll away. With
  // `handled`, a press on a button inside it works at once while the keyboard is open, instead of
  // only closing the keyboard. The sheet gets the same draft and stays mounted; its stage opens
  // it.
  return (
    <>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, gap: 12 }}
      >
        <WalletPicker />
        <ReadOnlyBanner />
        <NftCard nft={nft} />
        <ZelvCard>
          <RecipientField draft={draft} placeholder={draft.placeholder} />
          <ErrorText text={!!draft.noAddress && t(draft.noAddress)} />
        </ZelvCard>
        <FeeLine chain={draft.asset.chain} fee={draft.fee} />
        {draft.lacksFee && (
          <FeeCoinNotice chain={draft.asset.chain} fee={draft.fee?.amount} hasGasBalance={false} />
        )}
      </ScrollView>
      <View style={{ padding: 16, gap: 12 }}>
        <ErrorText text={draft.error} style={{ textAlign: 'center' }} />
        <GradientButton
          label={t(draft.readOnly ? '此钱包在本设备只读' : '转出')}
          disabled={!draft.ready}
          loading={draft.stage === 'checking'}
          onPress={() => void draft.review()}
        />
      </View>
      <NftConfirmSheet nft={nft} draft={draft} />
    </>
  )
}

/**
 * The full image is preferred, and the thumbnail serves if there is none. Without a token type,
 * the last line is just the chain name, with no stray dot.
 */
function NftCard({ nft }: { nft: NftItem }) {
  // A chain missing from the catalogue shows its key. The result also stands in for an empty
  // collection name.
  const chainName = getChain(nft.chain)?.name ?? nft.chain
  return (
    <ZelvCard style={{ ...inRow, gap: 14 }}>
      <Image
        alt=""
        source={nft.image || nft.thumb}
        cachePolicy="memory-disk"
        style={styles.picture}
      />
      <View style={{ flex: 1, gap: 3 }}>
        <OneLine style={{ fontSize: 16, fontWeight: '700', color: tc.text }}>{nft.name}</OneLine>
        <OneLine style={{ fontSize: 13, color: tc.sub }}>{nft.collection || chainName}</OneLine>
        <View style={{ ...inRow, gap: 6 }}>
          <ChainLogo chainKey={nft.chain} size={16} />
          <Text style={{ fontSize: 13, color: tc.sub }}>
            {[chainName, nft.tokenType].filter(Boolean).join(' · ')}
          </Text>
        </View>
      </View>
    </ZelvCard>
  )
}

/**
 * Until an estimate exists, this tells which coin pays the fee. Afterwards it shows the amount,
 * and a note if the estimate has one.
 */
function FeeLine({ chain, fee }: { chain: string; fee: FeeEstimate | null }) {
  const t = useT()
  const small = { fontSize: 13, lineHeight: 19, color: tc.sub }
  if (!fee) {
    const coin = dispSym(getChain(chain)?.native)
    return (
      <Text style={small}>
        {`${t('网络手续费(gas)将从你在该链的')} ${coin} ${t('余额中扣除')}`}
      </Text>
    )
  }
  return (
    <View>
      <View style={{ flexDirection: 'row', justifyContent: 'space-between' }}>
        <Text style={small}>{t('预估手续费')}</Text>
        <Text style={[small, { color: tc.text }]} testID="nft-fee">
          {feeText(fee)}
        </Text>
      </View>
      {fee.note && <Text style={small}>{t(fee.note)}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  picture: { width: 56, height: 56, borderRadius: TR.radius.chip, backgroundColor: tc.segTrack },
})
