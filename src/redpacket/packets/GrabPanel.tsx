/*
 * Draws what the user sees inside a red packet, before and after claiming. `GrabPanel` shows the
 * packet's details, or a retry button if it couldn't be opened, and leaves the decision about
 * claiming to `NextStep`. That one checks the packet's status first and the reason against
 * claiming second, and calls `grab` from its buttons. `SharePanel` replaces all this once there is
 * a share, with ways to the details and the withdrawal.
 */
import { StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, ff } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { baseUnits, fmtRpUnits } from './amounts'
import { rpErrKey, rpErrText } from './errorTexts'
import { isOver, modeText, RP, receiverText } from './looks'
import { OpenButton } from './OpenButton'
import type { Share, usePacket } from './usePacket'

/**
 * `peer` is the name of the other person in a direct message; a general word stands in if it's
 * absent.
 */
type Packet = ReturnType<typeof usePacket> & { peer?: string | null }

/** Shown before the user has a share. */
export function GrabPanel(props: Packet) {
  const t = useT()
  const { opened, failure, load } = props
  // Used in both branches below: above the retry button if loading failed, and above the next step
  // if claiming failed, where the packet's details stay visible.
  const error = !!failure && (
    <Text role="alert" style={[styles.line, styles.error]}>
      {rpErrText(failure, t)}
    </Text>
  )
  if (!opened) {
    return (
      <>
        {error}
        <GoldButton label="重试" onPress={load} />
      </>
    )
  }

  // A packet without conditions may lack `requirements`; the default keeps the `map` below
  // working.
  const { token, totalAmount, mode, grabbedCount, shareCount, requirements = [] } = opened.packet
  const total = `${fmtRpUnits(totalAmount, token?.decimals, token?.symbol)} ${token?.symbol}`
  // Every type other than `follow` is described as joining a group.
  const requirementTexts = requirements.map(({ type }) =>
    t(type === 'follow' ? '关注发红包的人' : '加入指定的群'),
  )
  // The mode and the progress make sense only for several shares: 2 of 5 taken adds the mode and
  // "2/5", while a single share shows the total alone.
  return (
    <>
      <Text style={styles.line}>
        {shareCount > 1 ? `${total} · ${t(modeText(mode))} · ${grabbedCount}/${shareCount}` : total}
      </Text>
      {requirementTexts.length > 0 && (
        <Text style={styles.line}>{`${t('领取条件')}: ${requirementTexts.join(' · ')}`}</Text>
      )}
      {error}
      <NextStep {...props} opened={opened} />
    </>
  )
}

/** The button to claim, or the reason why there is none. */
function NextStep({ opened, activity, hasApplied, grab, peer }: Packet & { opened: object }) {
  const t = useT()
  // `opened` can be null by its type in `usePacket`; this check narrows it for the destructuring
  // below.
  if (!opened) return null
  const { packet, canGrab, reason } = opened
  const { status } = packet
  const isBusy = activity === 'grabbing'
  const line = (text: string, values = {}) => (
    <Text style={styles.line}>{fmtT(t(text), values)}</Text>
  )

  // Comes before the status texts, so the sender of a direct packet reads what happened to the
  // receiver. If `receiverText` has nothing for the status, the general texts below apply.
  const receiverNote = packet.isMine && packet.scene === 'dm' && receiverText(status)
  if (receiverNote) return line(receiverNote, { name: peer || t('对方') })
  // These two have their own texts, so they must come before `isOver`, whose branch speaks of an
  // expired packet.
  if (status === 'finished') return line('红包已被领完')
  if (status === 'failed') return line('红包未生效')
  if (isOver(status)) {
    // The refund is mentioned only to the sender, and only if it's above zero. The amount is
    // compared as a bigint in base units, so even the smallest remainder counts.
    const { isMine, refundedAmount, token } = packet
    const refund = `${fmtRpUnits(refundedAmount, token?.decimals, token?.symbol)} ${token?.symbol}`
    return (
      <>
        {line('红包已过期')}
        {isMine && baseUnits(refundedAmount) > 0n && line('{a} 已退回「我的红包」', { a: refund })}
      </>
    )
  }
  if (status === 'funding') return line('红包还在准备中,请稍后')

  // Passes `true` to `grab`, unlike the plain open button, because the user agrees here to join or
  // follow as well. It's disabled after an application, so that the same request isn't sent twice.
  const complete = (label: string) => (
    <GoldButton label={label} disabled={isBusy || hasApplied} onPress={() => grab(true)} />
  )
  // Only conditions that the user can fulfil get a button here. Any other reason leaves the switch
  // and is handled below.
  switch (rpErrKey(reason)) {
    case 'needJoin':
      return reason?.needApproval ? (
        <>
          {line('该群需要审批,申请通过后才能领取')}
          {complete(hasApplied ? '已提交申请' : '申请加入并领取')}
        </>
      ) : (
        <>
          {line('需要先加入指定的群才能领取')}
          {complete('加入并领取')}
        </>
      )
    case 'needFollow':
      return (
        <>
          {line('需要先关注发红包的人才能领取')}
          {complete('关注并领取')}
        </>
      )
  }
  // Without a reason the button is offered even if `canGrab` is false; the result of the attempt
  // then tells the user more.
  if (canGrab || !reason) return <OpenButton isBusy={isBusy} onPress={() => grab()} />
  return line(reason.message || '不能领取这个红包')
}

type ShareProps = {
  share: Share
  /** Absent if the packet has only one share. */
  onDetail?: () => void
  /**
   * Offered only until the share has been withdrawn.
   */
  onWithdraw: () => void
}

/** Shows the user's share. */
export function SharePanel({ share, onDetail, onWithdraw }: ShareProps) {
  const t = useT()
  // The share is credited to the balance first and withdrawn separately, so the text and the
  // buttons depend on `isWithdrawn`. A packet with one share that is already withdrawn shows no
  // button at all.
  return (
    <>
      <Text style={styles.line}>{t(share.isBest ? '手气最佳' : '恭喜你抢到')}</Text>
      <OneLine fit={0.5} style={styles.amount} testID="redpacket-share">
        {fmtRpUnits(share.amount, share.decimals, share.symbol)}
        <Text style={styles.symbol}>{` ${share.symbol}`}</Text>
      </OneLine>
      <Text style={[styles.line, { opacity: 0.85 }]}>
        {t(share.isWithdrawn ? '已提取到钱包' : '已存入「我的红包」,可随时提取到钱包')}
      </Text>
      <View style={styles.buttons}>
        {onDetail && <GoldButton quiet label="看大家手气" onPress={onDetail} />}
        {!share.isWithdrawn && <GoldButton label="去提取" onPress={onWithdraw} />}
      </View>
    </>
  )
}

type ButtonProps = { label: string; quiet?: boolean; disabled?: boolean; onPress: () => void }

/**
 * Translates `label` itself, so callers pass the source text. `useSingleTap` wraps the handler
 * here, which covers every button of this style.
 */
function GoldButton({ label, quiet, disabled, onPress }: ButtonProps) {
  const t = useT()
  return (
    <Touch
      disabled={disabled}
      onPress={useSingleTap(onPress)}
      style={[styles.button, quiet && styles.outlined, disabled && { opacity: 0.6 }]}
    >
      <Text style={[styles.label, quiet && { color: '#fff' }]}>{t(label)}</Text>
    </Touch>
  )
}

/**
 * Buttons start at 40% of the row and grow: two of them share it evenly, and a single one fills
 * it.
 */
const styles = StyleSheet.create({
  line: { fontSize: 14, lineHeight: 20, color: '#fff', textAlign: 'center' },
  error: { fontFamily: ff.bodySemi, color: RP.gold },
  amount: { fontFamily: ff.display, fontSize: 38, color: RP.gold, maxWidth: '100%' },
  symbol: { fontFamily: ff.bold, fontSize: 18, color: RP.gold },
  buttons: { flexDirection: 'row', gap: 10, alignSelf: 'stretch', marginTop: 6 },
  button: {
    ...centred,
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: '40%',
    alignSelf: 'stretch',
    minHeight: 46,
    padding: 8,
    borderRadius: 23,
    backgroundColor: RP.gold,
  },
  outlined: {
    backgroundColor: 'transparent',
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.6)',
  },
  label: { fontFamily: ff.bodySemi, fontSize: 15, color: '#7A1D20', textAlign: 'center' },
})
