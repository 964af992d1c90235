/*
 * Draws the top block of the home tab: a chip with the wallet's name, a button to copy its
 * address, the total with its change in 24 hours, and a deposit button. The session supplies the
 * wallet and the balances, and `usePrices` supplies the prices. `BalanceBlock` handles the layout
 * and the actions, while `DayChange` subscribes to balances and prices by itself. Actions that
 * need a wallet are wrapped by `withWallet`.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { ownAddress } from '../../account/checkedAddresses'
import { useSessionOf } from '../../account/session'
import { formatFixed, formatSignedPercent, isLoss } from '../../format/figures'
import { BRAND } from '../../i18n/brand'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { KorriGradient, KorriHalo } from '../../ui/brandGraphics'
import { copyText } from '../../ui/copyText'
import { Icon } from '../../ui/Icon'
import { IconButton } from '../../ui/IconButton'
import { NextFrame } from '../../ui/NextFrame'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, ff, inRow, S, theme } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { merge } from '../assets/holdingGroups'
import { TotalValue, useBalancesStatus } from '../TotalValue'
import { dayChange } from './holdings'
import { usePrices } from './usePrices'
import { useRequireWallet } from './useRequireWallet'

/** Shows the active wallet, its value, and the change in 24 hours. */
export function BalanceBlock() {
  const t = useT()
  const { navigate } = useNavigation()
  // `offline` matters only without a wallet: the sign-up button shows when there is neither a
  // wallet nor the offline state.
  const { wallet, offline, openOnboarding } = useSessionOf('wallet', 'offline', 'openOnboarding')
  const withWallet = useRequireWallet()
  // Low windows get smaller margins and gaps through `styles.short`.
  const isShort = useWindowDimensions().height < 600
  // Without this address the copy button is left out, while the wallet chip stays.
  const evmAddress = ownAddress(wallet, 'ETH')

  return (
    <View style={[styles.block, isShort && styles.short]}>
      <View style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
        <NextFrame>
          <KorriHalo />
        </NextFrame>
      </View>
      <View style={styles.row}>
        <Touch
          style={styles.chip}
          hitSlop={4}
          onPress={withWallet(() => navigate('WalletManage'))}
          testID="home-wallet"
        >
          {wallet && <Avatar colored seed={String(wallet.id)} size={24} />}
          <OneLine style={styles.chipText}>{wallet?.label || BRAND.short}</OneLine>
          <Icon name="chevron-down" size={16} color={color.muted} />
        </Touch>
        {!!evmAddress && (
          <IconButton
            icon="copy"
            label={t('复制地址')}
            size={18}
            onPress={() => void copyText(evmAddress, 'EVM 地址已复制')}
          />
        )}
      </View>
      <View style={[styles.row, styles.worth]}>
        <View style={{ flex: 1, alignSelf: 'stretch' }}>
          <Text style={[S.muted, { fontSize: 13 }]}>{t('总资产')}</Text>
          <TotalValue testID="home-total" />
          <DayChange />
        </View>
        <Touch style={styles.deposit} onPress={withWallet(() => navigate('Receive'))}>
          <KorriGradient dir="vertical" />
          <Icon name="plus" size={22} color="#fff" />
          <OneLine style={styles.depositText}>{t('入金')}</OneLine>
        </Touch>
      </View>
      {!wallet && !offline && (
        <GradientButton
          label={t('创建钱包 / 登录')}
          onPress={() => openOnboarding('create')}
          testID="home-sign-up"
        />
      )}
    </View>
  )
}

/**
 * Combines the merged balances, the prices and the total into an amount and a percentage. It is a
 * separate component, so a new price renders this line again and not the whole block.
 */
function DayChange() {
  const t = useT()
  const prices = usePrices((known) => known.prices)
  const { balances, totalUsd } = useSessionOf('balances', 'totalUsd')
  // The change is computed from both sources, so either one missing makes it unknown. An empty
  // price map counts as missing, and the line then shows a dash instead of a figure.
  const unknown = useBalancesStatus() !== 'loaded' || Object.keys(prices).length === 0
  if (unknown) {
    return <Text style={[S.muted, { fontSize: 13 }]}>{t('今日资产变化')} --</Text>
  }
  const { change, percent } = dayChange(merge(balances), prices, totalUsd)
  // Derived from the rounded number, so that color and signs agree.
  const up = !isLoss(formatSignedPercent(percent))
  // The amount is formatted without its sign, and `up` puts the sign in front and picks the tint.
  // For example, a change of -12.5 with a percentage that reads as a loss shows a minus, the
  // figure for 12.5 and the sell colors. Taking the sign from `change` instead could contradict
  // the percentage next to it.
  return (
    <View style={[styles.change, { backgroundColor: up ? tc.buyTint : tc.sellTint }]}>
      <Text style={[styles.changeText, { color: up ? tc.buyOnTint : tc.sellOnTint }]}>
        {`${up ? '+' : '-'}${formatFixed(Math.abs(change), 2)} (${formatSignedPercent(percent)}) · 24h`}
      </Text>
    </View>
  )
}

/**
 * The minimum height of `worth`, 90, also covers the deposit button, which is 84 high.
 */
const styles = StyleSheet.create({
  block: { marginHorizontal: 16, marginTop: 18, gap: 14 },
  /** Keeps the actions visible above the tab bar. */
  short: { marginTop: 8, gap: 4 },
  row: { ...inRow, gap: 12 },
  /** A fixed height, so that nothing moves when the value appears. */
  worth: { minHeight: 90 },
  chip: {
    ...inRow,
    gap: 8,
    maxWidth: '80%',
    paddingVertical: 6,
    paddingHorizontal: 10,
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface,
  },
  chipText: { flexShrink: 1, fontFamily: ff.bodySemi, color: color.text },
  change: {
    alignSelf: 'flex-start',
    borderRadius: theme.radius.pill,
    paddingHorizontal: 10,
    paddingVertical: 4,
    marginTop: 4,
  },
  changeText: { fontFamily: ff.bodySemi, fontSize: 13 },
  deposit: {
    ...centred,
    width: 72,
    height: 84,
    borderRadius: theme.radius.xl,
    overflow: 'hidden',
    gap: 6,
  },
  depositText: { color: '#fff', fontFamily: ff.bodySemi, fontSize: 13 },
})
