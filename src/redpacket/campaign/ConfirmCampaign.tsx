/*
 * Shows what is about to be paid and asks for the final confirmation. While it is visible, the
 * sheet looks up who can pay the network fee. The answer can block the button or add a note, and
 * it goes to the parent through onConfirm, so the parent continues with the same answer that the
 * user saw. The sheet makes no payment itself: phase and error come from the parent.
 */
import { StyleSheet, View } from 'react-native'
import type { NewHongbao } from '../../api/account'
import { getChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { FeeHelpNote } from '../../wallet/fees/FeeHelpNote'
import type { FeeHelp } from '../../wallet/fees/feeHelp'
import { findFeePayer } from '../packets/signing'
import { modeLabel, POT } from './state'
import { priceOf } from './useCreation'

type Props = {
  visible: boolean
  request: NewHongbao
  /** Exact decimal text. */
  total: string
  /**
   * Any value but 'idle' shows the button as loading and adds a line that names the current step.
   */
  phase: 'idle' | 'creating' | 'funding'
  error: string
  onClose: () => void
  /**
   * help is undefined if the lookup ended without an answer, which doesn't block the button.
   */
  onConfirm: (help?: FeeHelp) => void
}

/** The confirmation sheet before the payment. */
export function ConfirmCampaign({
  visible,
  request,
  total,
  phase,
  error,
  onClose,
  onConfirm,
}: Props) {
  const t = useT()
  // The key is null while the sheet is hidden, so a lookup belongs to a visible sheet and to its
  // current total.
  const { load } = useFreshLoad(visible ? total : null, () =>
    findFeePayer(POT.chain, priceOf(total).token),
  )
  const help = answerOf(load)
  // A condition that isn't set leaves false in the list, and the filter drops it. An empty result
  // is shown as a single label for no condition. newUsersOnly isn't part of the list because it
  // has a row of its own.
  const gates = [
    request.tgGroups.length > 0 && 'TG 群',
    request.xTargets.length > 0 && 'X 关注',
    request.requireInvite && '邀请新人',
  ].filter((gate) => gate !== false)

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t('确认发红包')}
      cta={t('确认并签名')}
      ctaLoading={phase !== 'idle'}
      ctaDisabled={load.status === 'loading' || help?.payer === 'nobody'}
      onCta={() => onConfirm(help)}
    >
      <Row label="红包总金额">{`${total} ${POT.token}`}</Row>
      <Row label="网络">{getChain(POT.chain)?.name ?? POT.chain}</Row>
      <Row label="红包个数">{String(request.slots)}</Row>
      <Row label="类型">{t(modeLabel(request.mode))}</Row>
      <Row label="领取条件">
        {(gates.length ? gates : ['无门槛']).map((gate) => t(gate)).join(' · ')}
      </Row>
      {request.newUsersOnly && <Row label="仅限新用户">{t('是')}</Row>}
      <Text style={styles.hint}>
        {t('确认后将从你的钱包转出该金额到平台托管地址用于发放,上链不可撤销。')}
      </Text>
      {help && help.payer !== 'wallet' && (
        <FeeHelpNote chain={POT.chain} help={help} style={styles.hint} onLeave={onClose}>
          {''}
        </FeeHelpNote>
      )}
      {phase !== 'idle' && (
        <Text style={styles.hint} accessibilityLiveRegion="polite">
          {t(phase === 'creating' ? '正在创建红包…' : '正在从钱包转账入池…')}
        </Text>
      )}
      <ErrorText text={error} style={styles.hint} />
    </Sheet>
  )
}

/**
 * label is a key that gets translated here, while children is shown as it is, so callers translate
 * the value themselves.
 */
function Row({ label, children }: { label: string; children: string }) {
  const t = useT()
  return (
    <View style={styles.row}>
      <Text style={S.muted}>{t(label)}</Text>
      <Text style={styles.value}>{children}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 16, paddingVertical: 8 },
  value: { flexShrink: 1, textAlign: 'right', fontFamily: ff.bodySemi, color: color.text },
  hint: { marginVertical: 8, fontSize: 13, lineHeight: 20, color: color.muted },
})
