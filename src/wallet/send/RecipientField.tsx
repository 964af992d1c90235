/*
 * Shows the address input for a draft and, under it, a memo warning and a single verdict on the
 * typed address. All state stays in the draft: the input writes to it through `setTo` and `touch`,
 * and the verdict is worked out again from the draft on each render. `NetworkNote` is exported
 * separately so that a screen can place it away from the field.
 */
import { StyleSheet, View } from 'react-native'
import { getChain, isEvmChain } from '../../chains/catalogue'
import { fmtT, useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { AddressInput } from './AddressInput'
import { memoWarning } from './rules/recipient'
import type { ChosenAsset } from './rules/source'
import type { Payee } from './useRecipient'
import type { SendDraft } from './useSendDraft'

type Props = {
  /**
   * `pickAsset` is optional. Without it, the suggestion of another network is still shown, but
   * tapping it does nothing.
   */
  draft: Payee & { asset: ChosenAsset; pickAsset?: (asset: ChosenAsset) => void }
  opensScanner?: boolean
  /** A Chinese source text. */
  placeholder?: string
}

/** The recipient field, with the result of the address checks below. */
export function RecipientField({ draft, opensScanner, placeholder }: Props) {
  const t = useT()
  const { chain } = draft.asset
  // Depends on the chain alone, so the warning shows before an address is entered.
  const memo = memoWarning(chain)

  return (
    <View>
      <AddressInput
        book={draft.recipient.book}
        chain={chain}
        value={draft.to}
        onChange={draft.setTo}
        onBlur={draft.touch}
        opensScanner={opensScanner}
        placeholder={t(
          placeholder ??
            (isEvmChain(chain)
              ? '0x... 或选择联系人(完整地址)'
              : '输入收款地址或选择联系人(完整地址)'),
        )}
      />
      {memo && <Text style={[styles.line, { color: tc.warnText }]}>{t(memo)}</Text>}
      <View style={styles.verdict}>
        <Verdict draft={draft} />
      </View>
    </View>
  )
}

function Verdict({ draft }: Pick<Props, 'draft'>) {
  const t = useT()
  const { shownFormatError, deviceRisk, addressPasses, fitting, recipient } = draft
  // Comes before the errors, because an address that fits another network gets an offer to switch
  // instead of a complaint. The tap hands the whole asset to the draft, not just the chain.
  if (fitting) {
    const net = getChain(fitting.chain)?.name ?? fitting.chain
    return (
      <Touch onPress={() => draft.pickAsset?.(fitting)} testID="send-other-network">
        <Text style={[styles.line, { color: tc.btnBlue }]}>
          {fmtT(t('这是 {net} 的地址,点此改用 {net}'), { net })}
        </Text>
      </Touch>
    )
  }
  // The format error is shown as it comes, while `block` is a source text that still needs `t`. A
  // block hides any warning.
  const problem = shownFormatError ?? (deviceRisk.block && t(deviceRisk.block))
  if (problem) return <Text style={[styles.line, { color: tc.sell }]}>{problem}</Text>
  if (deviceRisk.warn) {
    return <Text style={[styles.line, { color: tc.warnText }]}>{t(deviceRisk.warn)}</Text>
  }
  // Nothing is shown for an address that has no visible error but hasn't passed either.
  if (!addressPasses) return null
  // Such a name gets the warning colour and no check mark, so it doesn't look like a confirmed
  // recipient.
  if (recipient.isFromElsewhere) {
    return <Text style={[styles.line, { color: tc.warnText }]}>{recipient.name}</Text>
  }
  return (
    <View style={[styles.line, { ...inRow, gap: 5 }]}>
      <Icon name="check" size={14} color={tc.buy} />
      <OneLine style={{ flexShrink: 1, fontSize: 13, color: tc.buy }}>
        {recipient.name ?? t('地址格式校验通过')}
      </OneLine>
    </View>
  )
}

/** Placed last, so that nothing moves when it appears. */
export function NetworkNote({ draft }: { draft: SendDraft }) {
  const t = useT()
  // The question about the network only makes sense once the address has passed, so all three
  // conditions must hold.
  if (!draft.guessesNetwork || !draft.addressPasses || draft.recipient.isFromElsewhere) return null
  const { chain } = draft.asset
  return (
    <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
      {fmtT(t('0x 地址在多个网络通用。请向对方确认是否在 {net} 收款。'), {
        net: getChain(chain)?.name ?? chain,
      })}
    </Text>
  )
}

/**
 * The 65 of `verdict` is the top margin of 8 plus three lines of 19. Change it together with
 * `line`.
 */
const styles = StyleSheet.create({
  // Reserves three lines, so that the amount field doesn't move when a result appears.
  verdict: { minHeight: 65, marginBottom: -10 },
  line: { marginTop: 8, fontSize: 13, lineHeight: 19 },
})
