/*
 * Keeps the typed form as a draft and derives the rest from it on each render: the request, the
 * problems shown at the fields and the total. The main button calls review, which checks for a
 * wallet and a sufficient balance before it opens ConfirmCampaign. Nothing is created until that
 * sheet confirms and create runs. The error of useCreation is shared: the form shows it while the
 * sheet is closed, and the sheet shows it while open.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ScrollView, View } from 'react-native'
import { ReadOnlyBanner } from '../../account/notices/ReadOnlyBanner'
import { useSessionOf } from '../../account/session'
import { getChain } from '../../chains/catalogue'
import { amountChars, compareAmounts, formatBalance, parseAmount } from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { ErrorText } from '../../ui/ErrorText'
import { Field } from '../../ui/Field'
import { HeaderAction, Screen } from '../../ui/headers'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { NOT_LOADED } from '../../wallet/balances/fetchBalances'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { ConfirmCampaign } from './ConfirmCampaign'
import { type Draft, emptyDraft, findProblems, toRequest } from './draft'
import { GateFields } from './GateFields'
import { POT } from './state'
import { useCreation } from './useCreation'

/** The form for a red packet that everybody can claim through a link. */
export function CreateHongbao() {
  const t = useT()
  const { goBack, navigate } = useNavigation()
  const { wallet, balances } = useSessionOf('wallet', 'balances')
  // The same limits feed the validation, the request and the choice of lifetimes, so the three
  // agree with each other.
  const limits = useClientConfig(({ cfg }) => cfg.hongbao)
  const [draft, setDraft] = useState(emptyDraft)
  const [isConfirming, setIsConfirming] = useState(false)
  const { phase, error, setError, create } = useCreation()

  // Merges into the latest state and not into the draft of this render, so two changes made before
  // the next render both survive.
  const change = (changes: Partial<Draft>) => setDraft((last) => ({ ...last, ...changes }))
  // The comparison with false matters: without a wallet, or with hasLocalShare unset, the form
  // doesn't count as read-only, and review deals with the missing wallet.
  const isReadOnly = wallet?.hasLocalShare === false
  // Text that can't be parsed counts as 0, so the balance comparison has a number to work with at
  // any time.
  const total = parseAmount(draft.total) ?? '0'
  // Empty for a draft that can't be sent yet. That turns the main button off and keeps
  // ConfirmCampaign from being rendered, so the sheet has a request whenever it exists.
  const request = toRequest(draft, limits)
  const problems = findProblems(draft, limits)
  // True if no balance of the pot's token on its chain covers the total. For a total of 10, a
  // balance of 9.5 is short and one of 10 is enough. every gives true for an empty list, so a
  // wallet without an entry for the token is short too. Balances that haven't loaded don't hold
  // the user up.
  const isShort =
    balances !== NOT_LOADED &&
    balances
      .filter(({ chain, symbol }) => chain === POT.chain && symbol === POT.token)
      .every(({ amountText }) => compareAmounts(amountText, total) < 0)

  // Opens the sheet if the checks pass. The old error has to be cleared first, because the sheet
  // shows the same text and would open with a message from an earlier attempt.
  function review() {
    setError('')
    if (!wallet) return goBack()
    if (isShort) return setError(t('USDT 余额不足,请先充值'))
    return setIsConfirming(true)
  }

  // The total field cuts digits after the sixth decimal, so 1.23456789 becomes 1.234567, and a
  // comma works like the point. The number of packets keeps digits only. onClose does nothing
  // unless phase is 'idle', so the sheet stays open, with its progress line, while a creation or
  // transfer runs. The link to the receive screen needs both an error and a short balance, so it
  // doesn't appear before the user has pressed the button.
  return (
    <Screen
      title={t('发红包', '发链接红包')}
      right={
        <HeaderAction label={t('我的红包', '发出的')} onPress={() => navigate('HongbaoMine')} />
      }
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
      >
        <ReadOnlyBanner style={{ marginBottom: 12 }} />
        <View style={[S.card, { gap: 6 }]}>
          <Field
            label={`${t('红包总金额')} (USDT)`}
            value={draft.total}
            // The service accepts six decimals.
            onChangeText={(typed) =>
              change({ total: amountChars(typed).replace(/([.,]\d{6})\d+$/, '$1') })
            }
            keyboardType="decimal-pad"
            placeholder="10"
            aria-label={t('红包总金额')}
            testID="campaign-total"
          />
          <Text style={S.label}>{`${t('网络')}: ${getChain(POT.chain)?.name}`}</Text>
          <Field
            label={t('红包个数')}
            around={{ marginTop: 10 }}
            value={draft.slots}
            onChangeText={(typed) => change({ slots: typed.replace(/\D/g, '') })}
            keyboardType="number-pad"
            placeholder="10"
            testID="campaign-slots"
          />
          <ErrorText
            text={problems.amount && fmtT(t(problems.amount.text), problems.amount.values ?? {})}
            style={{ fontSize: 13, lineHeight: 19 }}
          />
          <Text style={[S.label, { marginTop: 10 }]}>{t('类型')}</Text>
          <ChoiceChips
            options={[
              { key: 'random', label: t('拼手气红包') },
              { key: 'equal', label: t('普通红包') },
            ]}
            chosen={draft.mode}
            onChoose={(mode) => change({ mode })}
          />
          {request?.mode === 'equal' && (
            <Text style={S.label}>
              {fmtT(t('每份 ≈ {amount} USDT'), {
                amount: formatBalance(request.totalAmount / request.slots, 4),
              })}
            </Text>
          )}
        </View>

        <View style={[S.card, { gap: 6 }]}>
          <Text style={S.label}>{t('有效期')}</Text>
          <ChoiceChips
            options={limits.ttlHours.map((hours) => ({
              key: String(hours),
              label: lifetimeLabel(hours, t),
            }))}
            chosen={String(draft.ttlHours)}
            onChoose={(hours) => change({ ttlHours: Number(hours) })}
          />
        </View>

        <GateFields draft={draft} problems={problems} onChange={change} />

        <GradientButton
          label={t(isReadOnly ? '此钱包在本设备只读' : '发红包')}
          disabled={!request || isReadOnly}
          onPress={review}
        />
        <ErrorText text={!isConfirming && error} style={[S.emptyText, { marginTop: 12 }]} />
        {!!error && isShort && (
          <LinkButton
            label={fmtT(t('接收 {c}'), { c: POT.token })}
            onPress={() => navigate('Receive', { chain: POT.chain, symbol: POT.token })}
          />
        )}
      </ScrollView>
      {request && (
        <ConfirmCampaign
          visible={isConfirming}
          request={request}
          total={total}
          phase={phase}
          error={error}
          onClose={() => phase === 'idle' && setIsConfirming(false)}
          onConfirm={(help) => void create(request, total, help)}
        />
      )}
    </Screen>
  )
}

/**
 * Names a lifetime in hours or days: 6 stays 6 hours, 24 has a text of its own and 72 becomes 3
 * days. The division isn't rounded, so 36 would read as 1.5 days.
 */
function lifetimeLabel(hours: number, t: ReturnType<typeof useT>): string {
  if (hours === 24) return t('1 天')
  if (hours < 24) return fmtT(t('{n}小时'), { n: hours })
  return fmtT(t('{n}天'), { n: hours / 24 })
}
