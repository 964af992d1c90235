/*
 * A form that creates a price alert from a token, a direction and a target price. While the token
 * is being chosen, the search takes the place of the form, and the input survives because its
 * state lives in the component around both. Until the user picks a direction, it follows from the
 * target and the token's price. create sends the alert and hands the result to onCreated, which is
 * also expected to close the form; errors stay in it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type NewAlert, Social, type SocialAlert } from '../../../api/social'
import { amountChars, parseAmount } from '../../../format/amounts'
import { fmtPrice } from '../../../format/figures'
import { fmtT, useT } from '../../../i18n/i18n'
import { ErrorText } from '../../../ui/ErrorText'
import { Field } from '../../../ui/Field'
import { humanError } from '../../../ui/humanError'
import { Icon } from '../../../ui/Icon'
import { Sheet } from '../../../ui/Sheet'
import { Segments } from '../../../ui/segments'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, inRow, S } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import type { AlertToken } from './alertToken'
import { TokenSearch } from './TokenSearch'

type Props = {
  /** The preselected token. */
  prefill?: AlertToken
  onClose: () => void
  /** Null if the service didn't return the new alert. */
  onCreated: (alert: SocialAlert | null) => void
}

/** The form for a price alert. */
export function PriceAlertModal({ prefill, onClose, onCreated }: Props) {
  const t = useT()
  // prefill is only the starting value; choosing another token replaces it.
  const [token, setToken] = useState(prefill)
  const [isChoosing, setChoosing] = useState(false)
  // Undefined until the user taps a direction. From then on the choice stays, whatever price or
  // token follows.
  const [chosenOp, setOp] = useState<'gte' | 'lte'>()
  const [priceText, setPriceText] = useState('')
  const [error, setError] = useState('')
  const { busy, run } = useBusy()
  const threshold = Number(parseAmount(priceText))
  // Rejects 0 and text that gives NaN, since NaN > 0 is false; the last test rules out infinity.
  const isReady = !!token && threshold > 0 && Number.isFinite(threshold)

  // A target below the current price means that the price has to fall.
  const op = chosenOp ?? (isReady && token.priceUsd && threshold < token.priceUsd ? 'lte' : 'gte')
  // At a price of 100, a target of 80 defaults to 'lte' and isn't reached. If the user picks 'gte'
  // for it, 100 >= 80 holds and the hint appears. A target of exactly 100 counts as reached in
  // both directions.
  const isReached =
    !!token?.priceUsd && (op === 'gte' ? token.priceUsd >= threshold : token.priceUsd <= threshold)

  async function create() {
    // The button is disabled in this case already; the check also narrows token to a defined value
    // for the lines below.
    if (!token || !isReady) return
    setError('')
    const { tokenKey, symbol = '' } = token
    const alert: NewAlert = { kind: 'price', targetKey: tokenKey, op, threshold, symbol }
    try {
      const { id } = await Social.createAlert(alert)
      // The new alert is put together from the values sent and the returned id, so the list can
      // show it without loading again. Without an id it can't be keyed or deleted, and null is
      // passed instead.
      onCreated(id === undefined ? null : { ...alert, id })
    } catch (reason) {
      // The form stays open with its input, so the user can try again.
      setError(humanError(reason))
    }
  }

  // The typed price is kept. A direction that wasn't chosen by hand is worked out anew from the
  // price of this token.
  function choose(chosen: AlertToken) {
    setToken(chosen)
    setChoosing(false)
  }

  // Closing the search only leaves this branch and returns to the form; it doesn't call onClose.
  if (isChoosing) {
    return (
      <Sheet visible title={t('选择代币')} onClose={() => setChoosing(false)}>
        <TokenSearch onPick={choose} />
      </Sheet>
    )
  }
  return (
    <Sheet
      visible
      keepOpen
      title={t('新建价格提醒')}
      onClose={onClose}
      cta={t('创建')}
      ctaDisabled={!isReady}
      ctaLoading={busy}
      onCta={() => void run(create)}
    >
      <Text style={S.label}>{t('标的')}</Text>
      <Touch onPress={() => setChoosing(true)} style={styles.token}>
        {token ? (
          <>
            <OneLine style={styles.symbol}>{token.symbol || token.tokenKey}</OneLine>
            <Text style={styles.action}>{t('更换')}</Text>
          </>
        ) : (
          <>
            <Icon name="plus" size={16} color={color.primary} />
            <Text style={[styles.action, { flex: 1 }]}>{t('选择代币')}</Text>
          </>
        )}
      </Touch>

      <Text style={S.label}>{t('触发条件')}</Text>
      <View style={styles.part}>
        <Segments
          value={op}
          onChange={setOp}
          options={[
            { key: 'gte', label: t('价格突破') },
            { key: 'lte', label: t('价格跌破') },
          ]}
        />
      </View>

      <Field
        label={`${t('目标价格')} (USD)`}
        aria-label={t('目标价格')}
        value={priceText}
        onChangeText={(typed) => setPriceText(amountChars(typed))}
        placeholder="0.00"
        keyboardType="decimal-pad"
      />
      {!!token?.priceUsd && (
        <Text style={styles.now}>
          {fmtT(t('现价 {price}'), { price: `$${fmtPrice(token.priceUsd)}` })}
        </Text>
      )}
      {isReady && isReached && (
        <Text style={styles.now}>{t('价格已经到位,回来后再次越过时才会提醒')}</Text>
      )}
      <ErrorText text={error} style={{ marginTop: 10, fontSize: 13 }} />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  token: {
    ...inRow,
    gap: 8,
    marginBottom: 16,
    padding: 14,
    borderRadius: 10,
    backgroundColor: color.surface2,
  },
  symbol: { flex: 1, fontSize: 15, fontWeight: '700', color: color.text },
  action: { fontSize: 14, fontWeight: '600', color: color.blueInk },
  part: { marginBottom: 16 },
  now: { marginTop: 6, fontSize: 12, color: color.muted },
})
