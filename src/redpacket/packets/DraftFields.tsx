/*
 * Renders the inputs for a new red packet: network, coin, mode, amount, count, greeting, lifetime
 * and conditions. It keeps no form state itself: values come from `draft`, and edits go back as
 * partial updates through `draft.change`. The scene and the ids in `ctx` decide which inputs
 * appear, so a direct message has no mode, count or conditions. Below the amount stands either the
 * draft's problem or the total of its valid order.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { type RedpacketToken, Rp } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { ErrorText } from '../../ui/ErrorText'
import { Field } from '../../ui/Field'
import { Pill, pillRow } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { fmtRpUnits } from './amounts'
import { formatHolding, holdingOf, type RedpacketComposeContext, valueText } from './draft'
import { LIFETIMES, type PacketDraft } from './usePacketDraft'

type Props = { draft: PacketDraft; ctx: RedpacketComposeContext; isRandomAllowed: boolean }

/** The form for a red packet. */
export function DraftFields({ draft, ctx, isRandomAllowed }: Props) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  const { change, chosenChain, token, mode, problem, order } = draft
  const isDirect = ctx.scene === 'dm'
  // The label follows the mode, because the same number means different things: for ETH in a group
  // it reads "单个金额 (ETH)" in equal mode, where the amount is per share, and "总金额 (ETH)" in random
  // mode. A direct message just says "金额 (ETH)".
  const symbol = token ? ` (${token.symbol})` : ''
  const perShare = mode === 'equal' ? '单个金额' : '总金额'
  const amountLabel = t(isDirect ? '金额' : perShare) + symbol

  // The chips use string keys, so the token id is turned into a string here and back into a number
  // in `onChoose`. A coin that the wallet doesn't hold, or holds none of, shows its symbol alone.
  const tokenOptions = draft.tokens.map((token) => {
    const balance = holdingOf(balances, token)?.amount ?? 0
    const balanceText = balance > 0 ? `  ${formatHolding(balance)}` : ''
    return { key: String(token.id), label: token.symbol + balanceText }
  })
  // Equal mode is offered in any case; random mode comes first if it's allowed.
  const modes = [
    ...(isRandomAllowed ? [{ key: 'random' as const, label: t('拼手气') }] : []),
    { key: 'equal' as const, label: t('普通红包') },
  ]

  // Choosing a network also sets `tokenId` to 0, so that an id picked on the former network isn't
  // kept. The count loses everything but digits while typing, so "1a2" becomes "12", and it can be
  // empty; the amount is passed on as typed. A problem takes the place of the total. Each
  // condition needs its id from `ctx`: following needs `selfUserId`, joining needs
  // `groupAdminConvId`.
  return (
    <View style={{ gap: 14 }}>
      <Part label={t('网络')}>
        <ChoiceChips
          options={draft.chains.map(({ chain, name }) => ({ key: chain, label: name }))}
          chosen={chosenChain?.chain ?? ''}
          onChoose={(chain) => change({ chain, tokenId: 0 })}
        />
        {token && <WithdrawalFee token={token} />}
      </Part>
      <Part label={t('币种')}>
        <ChoiceChips
          options={tokenOptions}
          chosen={String(token?.id)}
          onChoose={(id) => change({ tokenId: Number(id) })}
        />
      </Part>
      {!isDirect && (
        <ChoiceChips
          options={modes}
          chosen={mode}
          onChoose={(chosen) => change({ mode: chosen })}
        />
      )}
      <View style={{ flexDirection: 'row', gap: 12 }}>
        <Field
          label={amountLabel}
          around={{ flex: 2 }}
          value={draft.amount}
          onChangeText={(amount) => change({ amount })}
          keyboardType="decimal-pad"
          maxLength={24}
          placeholder="0.00"
          testID="redpacket-amount"
        />
        {!isDirect && (
          <Field
            label={t('个数')}
            around={{ flex: 1 }}
            value={draft.count}
            onChangeText={(count) => change({ count: count.replace(/\D/g, '') })}
            keyboardType="number-pad"
            maxLength={4}
            testID="redpacket-count"
          />
        )}
      </View>
      {problem ? (
        <ErrorText text={fmtT(t(problem.text), problem.values ?? {})} style={styles.note} />
      ) : (
        // Always reserves the line, so that the layout doesn't jump while typing.
        <Text style={styles.note}>
          {order && token
            ? `${t('合计')} ${fmtRpUnits(order.total, token.decimals, token.symbol)} ${token.symbol} ${valueText(balances, token, order.total)}`
            : ' '}
        </Text>
      )}
      <Field
        label={t('祝福语')}
        value={draft.blessing}
        onChangeText={(blessing) => change({ blessing })}
        maxLength={40}
        placeholder={t('恭喜发财,大吉大利')}
        testID="redpacket-blessing"
      />
      <Part label={t('有效期')}>
        <ChoiceChips
          options={LIFETIMES.map(({ seconds, label }) => ({
            key: String(seconds),
            label: t(label),
          }))}
          chosen={String(draft.expiresIn)}
          onChoose={(seconds) => change({ expiresIn: Number(seconds) })}
        />
      </Part>
      {!isDirect && (ctx.selfUserId || ctx.groupAdminConvId) && (
        <Part label={t('领取条件(可选)')}>
          <View style={pillRow}>
            {!!ctx.selfUserId && (
              <Condition
                label={t('需关注我')}
                isOn={draft.mustFollow}
                onChange={(mustFollow) => change({ mustFollow })}
              />
            )}
            {!!ctx.groupAdminConvId && (
              <Condition
                label={t('需加入本群')}
                isOn={draft.mustJoin}
                onChange={(mustJoin) => change({ mustJoin })}
              />
            )}
          </View>
        </Part>
      )}
      <Text style={styles.note}>
        {t('红包由平台代管。未领完的会在到期后退回你的「我的红包」。')}
      </Text>
    </View>
  )
}

/** Fees below this amount (in dollars) aren't shown. */
const MIN_SHOWN_FEE_USD = 0.1

/** Warns if the network fee of a withdrawal is high, because it can exceed a share. */
function WithdrawalFee({ token: { id, chain } }: { token: RedpacketToken }) {
  const t = useT()
  // The fee is asked for the user's own address on the token's chain.
  const address = useSession(({ wallet }) => addressOn(wallet, chain))
  // The key contains the token and the address, so a change of either asks for the fee again
  // instead of showing that of the former coin.
  const { load } = useLoad(`${id} ${address}`, () => Rp.claimPreflight(id, address))
  // Without an answer the fee counts as 0, so nothing is shown while loading or after a failure.
  // The limit itself is shown: 0.09 gives no warning, 0.1 does.
  const { feeUsd = 0 } = answerOf(load) ?? {}
  if (feeUsd < MIN_SHOWN_FEE_USD) return null
  return (
    <Text style={[styles.note, { marginTop: 6 }]}>
      {fmtT(t('在这个网络上,每位领取的人提取时约需 {usd} 网络费'), { usd: formatDollars(feeUsd) })}
    </Text>
  )
}

/**
 * Puts a label above a group of chips or pills, which have no label of their own as `Field` does.
 */
const Part = ({ label, children }: { label: string; children: ReactNode }) => (
  <View>
    <Text style={S.label}>{label}</Text>
    {children}
  </View>
)

type ConditionProps = { label: string; isOn: boolean; onChange: (isOn: boolean) => void }

/**
 * Holds no state: a press reports the opposite of `isOn`, and the pill changes when the parent
 * passes the new value.
 */
const Condition = ({ label, isOn, onChange }: ConditionProps) => (
  <Pill role="checkbox" on={isOn} label={label} onPress={() => onChange(!isOn)} />
)

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 19, color: color.muted },
})
