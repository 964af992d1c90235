/*
 * Takes the user through sending a red packet in one sheet: fill in the form, review the order,
 * follow the payment. What is shown goes by precedence: a funding status other than idle wins,
 * then a set order, then an obstacle or missing config, and last the form. The order's chain and
 * token determine who can pay the network fee, and order and fee help go to `submit` together.
 * Going back clears the order and the funding but not the draft.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { Redpacket } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { centred, color, S } from '../../ui/theme'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import type { FeeHelp } from '../../wallet/fees/feeHelp'
import { DraftFields } from './DraftFields'
import type { RedpacketComposeContext } from './draft'
import { FundingProgress } from './FundingProgress'
import { OrderReview } from './OrderReview'
import { findFeePayer } from './signing'
import { useFunding } from './useFunding'
import { type PacketOrder, usePacketDraft } from './usePacketDraft'
import { canSendPackets, useRp } from './useRp'

type Props = {
  visible: boolean
  onClose: () => void
  ctx: RedpacketComposeContext
  /** Called after the payment. The service posts the card to chats and rooms. Posts attach it themselves. */
  onCreated?: (packet: Redpacket) => void
}

const WALLET: FeeHelp = { payer: 'wallet' }

/** Creates a red packet and pays for it. Keep it mounted, because it remembers the entered values. */
export function RedpacketComposeSheet({ visible, onClose, ctx, onCreated }: Props) {
  const t = useT()
  const config = useRp((rp) => rp.config)
  const loadConfig = useRp((rp) => rp.loadConfig)
  const draft = usePacketDraft(config, ctx)
  const { funding, reset, submit, checkAgain } = useFunding(onCreated)
  const [order, setOrder] = useState<PacketOrder | null>(null)

  const paidOn = order && { chain: order.chain.chain, token: order.token.address }
  // No order means a null key. The key is the JSON of chain and token, so two orders that differ
  // just in amount share it. Until there is help, or if its payer is 'nobody', the confirm button
  // stays disabled.
  const { load } = useFreshLoad(paidOn && JSON.stringify(paidOn), () =>
    findFeePayer(paidOn?.chain ?? '', paidOn?.token),
  )
  // If this is unknown, the wallet pays the fee.
  const help = load.status === 'failed' ? WALLET : answerOf(load)

  const backToForm = () => {
    setOrder(null)
    reset()
  }
  // As an effect event this reads the latest funding status and scene, while the effect below
  // depends on `visible` alone and so doesn't reset the sheet in the middle of a payment.
  const opened = useEffectEvent(() => {
    void loadConfig(true)
    // The user can still attach a slow packet to the post after its payment is confirmed.
    if (funding.status !== 'slow' || ctx.scene !== 'feed') backToForm()
  })
  useEffect(() => {
    if (visible) opened()
  }, [visible])

  const isPaying = funding.status === 'signing' || funding.status === 'verifying'
  // Ignores requests to close while the payment is being signed or verified. Other states,
  // including 'slow', can be closed.
  const close = () => {
    if (!isPaying) onClose()
  }

  // The funding branch overrides this title, because the order can still be set while progress is
  // shown.
  const sheet = { visible, onClose: close, title: t(order ? '确认发红包' : '发红包') }
  if (funding.status !== 'idle') {
    return (
      <Sheet {...sheet} title={t('发红包')}>
        <FundingProgress
          funding={funding}
          scene={ctx.scene}
          onBack={backToForm}
          onAskAgain={checkAgain}
          onClose={close}
        />
      </Sheet>
    )
  }

  if (order) {
    return (
      <Sheet {...sheet}>
        <OrderReview order={order} help={help} onLeave={close} />
        <GradientButton
          label={t('确认并发送')}
          disabled={!help || help.payer === 'nobody'}
          onPress={() => void submit(order, help)}
          style={{ marginTop: 18 }}
        />
        <LinkButton label={t('返回修改')} onPress={backToForm} />
      </Sheet>
    )
  }

  // Falsy while the config is missing, which leads to the spinner below. A closed feature is
  // reported before an unsupported wallet.
  const obstacle =
    config && !canSendPackets(config, ctx.scene)
      ? '红包功能暂未开放'
      : config && !draft.chains.length && '你的钱包暂不支持红包支持的链'
  if (!config || obstacle) {
    return (
      <Sheet {...sheet}>
        <View style={styles.empty}>
          {obstacle ? (
            <Text style={S.emptyText}>{t(obstacle)}</Text>
          ) : (
            <ActivityIndicator color={color.primary} />
          )}
        </View>
      </Sheet>
    )
  }
  return (
    <Sheet
      {...sheet}
      scroll
      cta={t('下一步')}
      ctaDisabled={!draft.order}
      onCta={() => {
        // Holds the order as it was at this tap, so the review and the payment use the same one.
        setOrder(draft.order)
        void useSession.getState().refreshBalances()
      }}
    >
      <DraftFields draft={draft} ctx={ctx} isRandomAllowed={!!config.random} />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  empty: { ...centred, minHeight: 160 },
})
