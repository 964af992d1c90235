/*
 * Shows a drafted transfer for a last check and starts it with draft.confirm. The draft's stage
 * opens and closes the sheet, and everything shown is read from the draft. What the user decides
 * here goes back into it: the acknowledgement, closing, and whether to replace a pending payment.
 * Warnings and the last error are in the foot, outside the scrolled content.
 */
import { StyleSheet, View } from 'react-native'
import { usePreloadSigning } from '../../account/keys/usePreloadSigning'
import { getChain } from '../../chains/catalogue'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { formatDollars } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { UnverifiedTag } from '../UnverifiedTag'
import { ConfirmAddress, ConfirmRow, ConfirmWarnings } from './ConfirmRow'
import { feeText } from './FeeNotice'
import { SponsorChoice } from './SponsorChoice'
import type { SendDraft } from './useSendDraft'

/** The sheet that confirms a transfer. */
export function ConfirmSheet({ draft }: { draft: SendDraft }) {
  const t = useT()
  const { stage, asset, wallet, fee, gas, warnings, acknowledged, amountUsd } = draft
  const sending = stage === 'sending'
  // The sheet stays open while sending, so that the button can show its progress.
  const isOpen = stage === 'reviewing' || sending
  // Gets false while the sheet is closed, and the chain once it is open.
  usePreloadSigning(isOpen && asset.chain)
  // The parsed amount, because "1,000" can mean 1000 or 1.
  const amountText = `${draft.amount ?? ''} ${draft.limits.symbol}`
  // The limit of 16 counts the symbol and the space too. "0.5 ETH" has 7 characters and keeps the
  // large size; "1234567.123456 USDT" has 19 and gets the smaller one. longAmount must come after
  // amount, because later styles win.
  const amountStyle = [
    styles.amount,
    amountText.length > 16 && styles.longAmount,
    { color: tc.text },
  ]

  // Both texts are Chinese source texts, translated when rendered. The box appears only without
  // warnings. It is also left out if the check succeeded but the name comes from elsewhere,
  // because ConfirmAddress then shows its own caution, which "no risk found" would contradict. If
  // the check couldn't be made, the box is shown even for such a name.
  const verdict = draft.unchecked
    ? {
        text: '暂时无法核对收款地址,请自行确认无误;签名需 Face ID。',
        color: tc.warnText,
        back: tc.warnBg,
      }
    : {
        text: '已核对收款地址,未发现风险;签名需 Face ID。',
        color: tc.buyOnTint,
        back: tc.safeBg,
      }

  // The button is disabled while sending, so that a second tap can't start the payment again, and
  // also while the gas quote is loading, if the fee can't be covered, or before the checkbox is
  // ticked. The address is trimmed because ConfirmAddress highlights the first and last six
  // characters, and a pasted space would count as one of them. StuckChoice is compared with
  // undefined on purpose: false means that the choice exists and "pay again" is selected.
  return (
    <Sheet
      visible={isOpen}
      onClose={draft.closeSheet}
      title={t('确认转账')}
      contextLabel={getChain(asset.chain)?.name ?? asset.chain}
      scroll
      foot={
        <ConfirmWarnings
          warnings={warnings}
          accepted={acknowledged}
          onAccept={draft.setAcknowledged}
          error={draft.error}
        />
      }
      cta={t('用 Face ID 确认')}
      onCta={() => void draft.confirm()}
      ctaDisabled={sending || gas.quoting || draft.lacksFee || !acknowledged}
      ctaLoading={sending}
    >
      <View style={styles.hero}>
        <Text style={{ fontSize: 13, color: tc.sub }}>{t('你将发送')}</Text>
        <Text style={amountStyle}>{amountText}</Text>
        {/* In the same size as the amount, because "5" of an expensive coin could be read as five dollars. */}
        {amountUsd > 0 && (
          <Text style={stablecoinAt(asset.tokenAddress) ? { color: tc.sub } : amountStyle}>
            ≈ {formatDollars(amountUsd)}
          </Text>
        )}
        {!draft.verified && <UnverifiedTag />}
      </View>

      {/* Placed high, so that it is visible on small phones without scrolling. */}
      <ConfirmAddress label={t('至')} recipient={draft.recipient} address={draft.to.trim()} />
      {draft.instead !== undefined && <StuckChoice instead={draft.instead} draft={draft} />}
      <ConfirmRow label={t('从')} ending={` · ${shortAddress(draft.from)}`}>
        {wallet?.label || t('钱包')}
      </ConfirmRow>
      {!!asset.tokenAddress && (
        <ConfirmRow label={t('合约地址')}>{shortAddress(asset.tokenAddress)}</ConfirmRow>
      )}
      {fee && (
        <ConfirmRow label={t('网络手续费')}>
          {gas.isFree ? t('免费', '网络费免费') : feeText(fee, draft.feeUsd)}
        </ConfirmRow>
      )}

      <SponsorChoice gas={gas} />

      {warnings.length === 0 && (draft.unchecked || !draft.recipient.isFromElsewhere) && (
        <View style={[styles.verdict, { backgroundColor: verdict.back }]}>
          <Icon name="shield" size={18} color={verdict.color} />
          <Text style={{ flex: 1, fontSize: 13, lineHeight: 19, color: verdict.color }}>
            {t(verdict.text)}
          </Text>
        </View>
      )}
    </Sheet>
  )
}

/** Shown if an equal payment is pending: the user can replace it or pay again. */
function StuckChoice({ instead, draft }: { instead: boolean; draft: SendDraft }) {
  // The choice is kept in the draft as a boolean: true for "instead", false for "both". The
  // explanation below appears only for a replacement.
  const t = useT()
  return (
    <View style={{ gap: 10, marginTop: 14 }}>
      <ChoiceChips
        label={t('同样的转账还没有到账')}
        options={[
          { key: 'both', label: t('再付一笔') },
          { key: 'instead', label: t('替换原来那笔') },
        ]}
        chosen={instead ? 'instead' : 'both'}
        onChoose={(key) => draft.setInstead(key === 'instead')}
      />
      {instead && (
        <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
          {t('同一笔转账会用更高的手续费重新发出。两笔中只有一笔能到账,不会付两次。')}
        </Text>
      )}
    </View>
  )
}

/**
 * longAmount overrides only the font size and line height; width, alignment and weight still come
 * from amount.
 */
const styles = StyleSheet.create({
  hero: { alignItems: 'center', gap: 4, paddingVertical: 12 },
  amount: {
    maxWidth: '100%',
    textAlign: 'center',
    fontSize: 26,
    lineHeight: 34,
    fontWeight: '800',
  },
  longAmount: { fontSize: 20, lineHeight: 28 },
  verdict: { ...inRow, gap: 10, marginTop: 14, padding: 14, borderRadius: TR.radius.card },
})
