import { Pressable, StyleSheet, View } from 'react-native'
import { useSigningSoon } from '../../account/keys/useSigningSoon'
import { getChain } from '../../chains/catalogue'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { NftItem } from '../balances/fetchBalances'
import { ConfirmAddress, ConfirmRow, Objections } from '../send/ConfirmRow'
import { feeText } from '../send/FeeNotice'
import { copiesOf } from './encodeNftTransfer'
import { familyOf, NFT_FAMILIES } from './families'
import { nftName } from './sendNft'
import type { NftTransferDraft } from './useNftTransfer'

/** The last look before the NFT leaves. */
export function NftConfirmSheet({ nft, draft }: { nft: NftItem; draft: NftTransferDraft }) {
  const t = useT()
  const tc = useTradeColors()
  const { stage, fee } = draft
  const family = familyOf(nft)
  const copies = copiesOf(nft)
  useSigningSoon(stage !== 'editing' && nft.chain)

  return (
    <Sheet
      visible={stage !== 'editing'}
      onClose={draft.closeSheet}
      title={t('确认转移 NFT')}
      scroll
      foot={<Answer draft={draft} />}
    >
      <ConfirmRow label="NFT">{nftName(nft)}</ConfirmRow>
      {/* Among the first: small phones show no more than that at once. */}
      <ConfirmAddress
        label={t('收款地址')}
        name={draft.recipientName}
        address={draft.typedTo.trim()}
      />
      {copies !== '1' && <ConfirmRow label={t('数量')}>{copies}</ConfirmRow>}
      <ConfirmRow label={t('网络')}>{getChain(nft.chain)?.name ?? nft.chain}</ConfirmRow>
      <ConfirmRow label={t(NFT_FAMILIES[family].contract)}>
        {shortAddress(nft.contract, 12)}
      </ConfirmRow>
      {family === 'EVM' && (
        <ConfirmRow label={t('编号')}>{`#${shortAddress(String(nft.tokenId), 16)}`}</ConfirmRow>
      )}
      {fee && <ConfirmRow label={t('预估手续费')}>{feeText(fee)}</ConfirmRow>}
      <Text style={{ marginTop: 14, fontSize: 13, lineHeight: 19, color: tc.warnText }}>
        {t('请仔细核对收款地址,NFT 转出上链后不可撤销。')}
      </Text>
    </Sheet>
  )
}

/** Never scrolls away: the tick for the warning, and yes or no. */
function Answer({ draft }: { draft: NftTransferDraft }) {
  const t = useT()
  const tc = useTradeColors()
  const { stage, warning, error } = draft
  const sending = stage === 'sending'
  return (
    <>
      <Objections
        warnings={warning ? [warning] : []}
        accepted={draft.isAccepted}
        onAccept={draft.accept}
        error={error}
      />
      <View style={styles.buttons}>
        <Pressable
          disabled={sending}
          onPress={draft.closeSheet}
          accessibilityRole="button"
          style={[styles.cancel, { backgroundColor: tc.segTrack }, sending && { opacity: 0.5 }]}
        >
          <Text style={{ fontSize: 17, fontWeight: '700', color: tc.text }}>{t('取消')}</Text>
        </Pressable>
        <GradientButton
          label={t('确认并签名')}
          loading={sending}
          disabled={!draft.mayConfirm}
          onPress={() => void draft.confirm()}
          style={{ flexGrow: 1, maxWidth: '100%' }}
        />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  // Long words make two lines of them, the yes above.
  buttons: { flexDirection: 'row', flexWrap: 'wrap-reverse', gap: 12, marginTop: 14 },
  cancel: {
    flexGrow: 1,
    height: 54,
    paddingHorizontal: 18,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: TR.radius.pill,
  },
})
