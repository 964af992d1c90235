/*
 * Draws one approval with its amount, its spender and a button to revoke it, and follows the
 * transaction that does so. The card keeps no state of its own: the parent passes in `sentHash`
 * once a revocation is sent, `useTxStatus` follows that hash, and `onSettled` hands the outcome
 * back to the parent.
 */
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { FieldLabel, GradientButton, ZelvCard } from '../../ui/walletKit'
import { AddressText } from '../../wallet/AddressText'
import { spenderName } from '../../wallet/config/knownSpenders'
import { useTxStatus } from '../../wallet/records/useTxStatus'
import { type Allowance, formatAllowance } from './allowance'

type Props = {
  allowance: Allowance
  /** Host of the site that requested the approval. */
  site?: string
  /** Whether the wallet is signing this revocation. */
  signing: boolean
  /** Whether the wallet is signing any revocation. */
  busy: boolean
  /** Hash of the pending revocation. */
  sentHash?: string
  onRevoke: () => void
  /** Called when the revocation is confirmed or has failed. */
  onSettled: (confirmed: boolean) => void
}

export function AllowanceCard(props: Props) {
  const { allowance, site, signing, busy, sentHash, onRevoke, onSettled } = props
  const t = useT()
  const { chain, spender, symbol, units } = allowance
  const { status } = useTxStatus({ chain, hash: sentHash })
  // The status means nothing before there is a hash. After that, whatever isn't 'pending' counts
  // as settled, and only 'confirmed' as success.
  const isSettled = !!sentHash && status !== 'pending'

  // Depends on `isSettled` alone, because the parent passes a new `onSettled` with each render and
  // would otherwise hear the same outcome again.
  useEffect(() => {
    if (isSettled) onSettled(status === 'confirmed')
  }, [isSettled])

  // A known name wins over the site. A spender named only by its site keeps the warning colour,
  // since the site doesn't prove who the spender is.
  const known = spenderName(spender)
  return (
    <ZelvCard style={{ gap: 12 }}>
      <View>
        <FieldLabel>{t('当前授权额度')}</FieldLabel>
        <View style={styles.amount}>
          <ChainLogo chainKey={chain} size={22} />
          <Text numberOfLines={2} style={styles.figure}>
            {`${t(formatAllowance(allowance))} ${symbol}`.trim()}
          </Text>
        </View>
      </View>
      <View>
        <Text style={{ color: known ? tc.text : tc.warnText, fontWeight: '600' }}>
          {known ?? site ?? t('陌生授权对象')}
        </Text>
        <AddressText address={spender} style={{ color: tc.sub, fontSize: 13 }} />
      </View>
      {units === 0n && (
        <Text style={{ color: tc.sub }}>
          {t('这个地址目前没有使用你这个代币的权限,无需撤销。')}
        </Text>
      )}
      {sentHash ? (
        <Text style={{ color: tc.sub }}>{t('撤销已发出,正在等待上链确认')}</Text>
      ) : (
        <GradientButton
          label={t('撤销授权(approve 0)')}
          tone="quietSell"
          height={46}
          loading={signing}
          disabled={busy || units === 0n}
          onPress={onRevoke}
        />
      )}
    </ZelvCard>
  )
}

const styles = StyleSheet.create({
  amount: { ...inRow, gap: 8 },
  figure: { flexShrink: 1, fontSize: 20, fontWeight: '800', color: tc.text },
})
