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
import { type Allowance, allowanceFigure } from './allowance'

type Props = {
  allowance: Allowance
  /** The site that asked for it. */
  site?: string
  /** The wallet is signing the revocation. */
  signing: boolean
  /** It is signing something, this or another. */
  busy: boolean
  /** The revocation that is on its way to the chain. */
  sentHash?: string
  onRevoke: () => void
  /** The chain has decided about that revocation. */
  onDecided: (confirmed: boolean) => void
}

export function AllowanceCard(props: Props) {
  const { allowance, site, signing, busy, sentHash, onRevoke, onDecided } = props
  const t = useT()
  const { chain, spender, symbol, units } = allowance
  const { status } = useTxStatus({ chain, hash: sentHash })
  const isDecided = !!sentHash && status !== 'pending'

  useEffect(() => {
    if (isDecided) onDecided(status === 'confirmed')
  }, [isDecided])

  const known = spenderName(spender)
  return (
    <ZelvCard style={{ gap: 12 }}>
      <View>
        <FieldLabel>{t('当前授权额度')}</FieldLabel>
        <View style={styles.amount}>
          <ChainLogo chainKey={chain} size={22} />
          <Text numberOfLines={2} style={styles.figure}>
            {`${t(allowanceFigure(allowance))} ${symbol}`.trim()}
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
