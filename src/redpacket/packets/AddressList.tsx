/*
 * Shows the possible receiving wallets as a group of radio buttons. The state comes from
 * `useReceivers`, whose whole result is passed in as props, so the caller owns the choice and this
 * component only reports taps through `choose`. Without a chosen receiver it shows a spinner, an
 * error with a retry button or a hint instead of the list.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { recognizableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { ErrorState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import type { Receiver, useReceivers } from './useReceivers'

/**
 * The keys are the values of a receiver's `problem`. Such a wallet stays in the list with its
 * reason, but can't be tapped.
 */
const PROBLEMS = {
  viewOnly: '密钥不在这台手机上,不能提取到这里',
  tooNew: '新钱包,满 24 小时后才能收款',
}

/** Lists the wallets to which a balance can be withdrawn. */
export function AddressList({
  list,
  chosen,
  choose,
  status,
  retry,
}: ReturnType<typeof useReceivers>) {
  const t = useT()
  const activeId = useSession(({ wallet }) => wallet?.id)

  // `chosen` is tested first in all three cases, so a reload or a failed one doesn't replace a
  // list that is already usable.
  if (!chosen && status === 'loading') return <Spinner />
  if (!chosen && status === 'failed') {
    return <ErrorState text={t('钱包地址加载失败')} onRetry={() => void retry()} />
  }
  if (!chosen) {
    return (
      <Text style={S.emptyText}>
        {t('当前钱包在这条链上还没有地址,请先切换到有该链地址的钱包')}
      </Text>
    )
  }

  const row = ({ address, wallet, problem }: Receiver) => {
    // A receiver with a problem is never marked, even if it is the chosen one.
    const isChosen = address === chosen.address && !problem
    return (
      <Pressable
        key={address}
        role="radio"
        aria-checked={isChosen}
        disabled={!!problem}
        onPress={() => choose(address)}
        style={[styles.row, isChosen && styles.chosen]}
      >
        <View style={{ flex: 1 }}>
          {!!wallet?.label && <Text style={S.label}>{wallet.label}</Text>}
          <Text style={styles.address}>{recognizableAddress(address)}</Text>
          {problem && <Text style={S.small}>{t(PROBLEMS[problem])}</Text>}
        </View>
        {wallet?.id === activeId && <Text style={S.small}>{t('当前钱包')}</Text>}
        {isChosen && list.length > 1 && <Icon name="check" size={16} color={color.primary} />}
      </Pressable>
    )
  }

  return (
    <View role="radiogroup" style={{ gap: 8 }}>
      <Text style={S.label}>{t('收款钱包')}</Text>
      {list.map(row)}
    </View>
  )
}

/**
 * The border is there from the start, in the colour of the background. Choosing a row changes only
 * its colour, so nothing moves.
 */
const styles = StyleSheet.create({
  row: {
    ...inRow,
    gap: 10,
    padding: 12,
    borderRadius: theme.radius.md,
    borderWidth: 1,
    borderColor: color.surface2,
    backgroundColor: color.surface2,
  },
  chosen: { borderColor: color.primary },
  address: { fontFamily: ff.mono, fontSize: 13, color: color.text },
})
