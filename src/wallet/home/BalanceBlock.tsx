import { useNavigation } from '@react-navigation/native'
import * as Clipboard from 'expo-clipboard'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { ownAddress } from '../../account/checkedAddresses'
import { useSessionOf } from '../../account/session'
import { fixed, isLoss, signedPercent } from '../../format/figures'
import { BRAND } from '../../i18n/brand'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { KorriGradient, KorriHalo } from '../../ui/brandGraphics'
import { Icon } from '../../ui/Icon'
import { NextFrame } from '../../ui/NextFrame'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useTradeColors } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { merge } from '../assets/holdingGroups'
import { TotalValue, useBalancesStatus } from '../TotalValue'
import { dayChange } from './holdings'
import { usePrices } from './usePrices'
import { useWithWallet } from './useWithWallet'

/** Whose money it is, how much, and how it moved since yesterday. */
export function BalanceBlock() {
  const t = useT()
  const { navigate } = useNavigation()
  const { wallet, offline, openOnboarding } = useSessionOf('wallet', 'offline', 'openOnboarding')
  const withWallet = useWithWallet()
  const isShort = useWindowDimensions().height < 600
  const evmAddress = ownAddress(wallet, 'ETH')

  const copyAddress = () =>
    Clipboard.setStringAsync(evmAddress).then(
      () => toast(t('EVM 地址已复制')),
      () => {}, // the receive screen shows it for copying by hand
    )

  return (
    <View style={[styles.block, isShort && styles.short]}>
      <View style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
        <NextFrame>
          <KorriHalo />
        </NextFrame>
      </View>
      <View style={styles.row}>
        <Pressable
          style={styles.chip}
          hitSlop={4}
          onPress={withWallet(() => navigate('WalletManage'))}
          accessibilityRole="button"
          testID="home-wallet"
        >
          {wallet && <Avatar colored seed={String(wallet.id)} size={24} />}
          <Text numberOfLines={1} style={styles.chipText}>
            {wallet?.label || BRAND.short}
          </Text>
          <Icon name="chevron-down" size={16} color={theme.color.muted} />
        </Pressable>
        {!!evmAddress && (
          <Pressable
            onPress={() => void copyAddress()}
            hitSlop={13}
            accessibilityRole="button"
            accessibilityLabel={t('复制地址')}
          >
            <Icon name="copy" size={18} color={theme.color.muted} />
          </Pressable>
        )}
      </View>
      <View style={[styles.row, styles.worth]}>
        <View style={{ flex: 1, alignSelf: 'stretch' }}>
          <Text style={[S.muted, { fontSize: 13 }]}>{t('总资产')}</Text>
          <TotalValue testID="home-total" />
          <DayChange />
        </View>
        <Pressable
          style={styles.deposit}
          onPress={withWallet(() => navigate('Receive'))}
          accessibilityRole="button"
        >
          <KorriGradient dir="vertical" />
          <Icon name="plus" size={22} color="#fff" />
          <Text numberOfLines={1} style={styles.depositText}>
            {t('入金')}
          </Text>
        </Pressable>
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

function DayChange() {
  const t = useT()
  const tc = useTradeColors()
  const prices = usePrices((known) => known.prices)
  const { balances, totalUsd } = useSessionOf('balances', 'totalUsd')
  const unknown = useBalancesStatus() !== 'loaded' || Object.keys(prices).length === 0
  if (unknown) {
    return <Text style={[S.muted, { fontSize: 13 }]}>{t('今日资产变化')} --</Text>
  }
  const { change, percent } = dayChange(merge(balances), prices, totalUsd)
  // The colour and both figures say the same, even of less than a cent.
  const up = !isLoss(signedPercent(percent))
  return (
    <View style={[styles.change, { backgroundColor: up ? tc.buyTint : tc.sellTint }]}>
      <Text style={[styles.changeText, { color: up ? tc.buyOnTint : tc.sellOnTint }]}>
        {`${up ? '+' : '-'}${fixed(Math.abs(change), 2)} (${signedPercent(percent)}) · 24h`}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { marginHorizontal: 16, marginTop: 18, gap: 14 },
  /** So that the actions below stand above the tabs. */
  short: { marginTop: 8, gap: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  /** Known or not: what stands below does not move. */
  worth: { minHeight: 90 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    maxWidth: '80%',
    paddingVertical: 6,
    paddingHorizontal: 10,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface,
  },
  chipText: { flexShrink: 1, fontFamily: theme.ff.bodySemi, color: theme.color.text },
  change: {
    alignSelf: 'flex-start',
    borderRadius: theme.radius.pill,
    paddingHorizontal: 10,
    paddingVertical: 4,
    marginTop: 4,
  },
  changeText: { fontFamily: theme.ff.bodySemi, fontSize: 13 },
  deposit: {
    width: 72,
    height: 84,
    borderRadius: theme.radius.xl,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
  },
  depositText: { color: '#fff', fontFamily: theme.ff.bodySemi, fontSize: 13 },
})
