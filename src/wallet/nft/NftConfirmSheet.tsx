/*
 * Shows the details of an NFT transfer for a last check and starts the signing. It holds no state:
 * the draft's `stage` decides whether the sheet is open, and closing, accepting warnings and
 * confirming all go back to the draft. The confirm button stays disabled until `acknowledged` is
 * true.
 */
import { View } from 'react-native'
import { usePreloadSigning } from '../../account/keys/usePreloadSigning'
import { getChain } from '../../chains/catalogue'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { NftItem } from '../balances/fetchBalances'
import { ConfirmAddress, ConfirmRow, ConfirmWarnings } from '../send/ConfirmRow'
import { feeText } from '../send/FeeNotice'
import { copiesOf } from './encodeNftTransfer'
import { familyOf, WORDS } from './families'
import { nftName } from './sendNft'
import type { NftTransferDraft } from './useNftTransfer'

/** The sheet that confirms an NFT transfer. */
export function NftConfirmSheet({ nft, draft }: { nft: NftItem; draft: NftTransferDraft }) {
  const t = useT()
  const { stage, fee } = draft
  const family = familyOf(nft)
  // The same count that the ERC1155 encoder receives, as text. A count of `1` gets no row.
  const copies = copiesOf(nft)
  const sending = stage === 'sending'
  // The sheet stays open while sending, so that the progress and an error remain visible in it.
  const isOpen = stage === 'reviewing' || sending
  // Passes `false` while closed, so the hook gets a chain only once the user reviews the transfer.
  usePreloadSigning(isOpen && nft.chain)

  // While sending, cancel is disabled and confirm shows a spinner. The address is shown without
  // the spaces that may surround the input. The token number appears for EVM only and is
  // shortened, since a uint256 can have 78 digits. Without an estimate the fee row is left out.
  return (
    <Sheet
      visible={isOpen}
      onClose={draft.closeSheet}
      title={t('确认转移 NFT')}
      scroll
      foot={
        <>
          <ConfirmWarnings
            warnings={draft.warnings}
            accepted={draft.acknowledged}
            onAccept={draft.setAcknowledged}
            error={draft.error}
          />
          {/* Buttons with long labels wrap, with the confirm button on top. */}
          <View style={{ flexDirection: 'row', flexWrap: 'wrap-reverse', gap: 12, marginTop: 14 }}>
            <GradientButton
              tone="quiet"
              label={t('取消')}
              disabled={sending}
              onPress={draft.closeSheet}
              style={{ flexGrow: 1 }}
            />
            <GradientButton
              label={t('确认并签名')}
              disabled={!draft.acknowledged}
              loading={sending}
              onPress={() => void draft.confirm()}
              style={{ flexGrow: 1 }}
            />
          </View>
        </>
      }
      ctaLoading={sending}
    >
      <ConfirmRow label="NFT">{nftName(nft)}</ConfirmRow>
      {/* Placed high, so that it is visible on small phones without scrolling. */}
      <ConfirmAddress label={t('收款地址')} recipient={draft.recipient} address={draft.to.trim()} />
      {copies !== '1' && <ConfirmRow label={t('数量')}>{copies}</ConfirmRow>}
      <ConfirmRow label={t('网络')}>{getChain(nft.chain)?.name ?? nft.chain}</ConfirmRow>
      <ConfirmRow label={t(WORDS[family].contract)}>{shortAddress(nft.contract, 12)}</ConfirmRow>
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
