/*
 * Draws the bottom bar in place of the navigator's own. The bar takes the current route from the
 * navigation state, compares it by name with its own table of tabs and hands each button plain
 * flags and a shared callback. Wallet notices put a dot on the assets tab, while the market tab
 * gets a dot component that is loaded separately.
 */
import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useWalletNotices } from '../account/notices/useWalletNotices'
import { useT } from '../i18n/i18n'
import { lazyAfterStart } from '../navigation/lazyScreen'
import type { TabParams } from '../navigation/routes'
import { KorriGradient } from '../ui/brandGraphics'
import { Icon, type IconName } from '../ui/Icon'
import { OneLine } from '../ui/Text'
import { centred, color, ff, theme } from '../ui/theme'
import { useStableCallbacks } from '../ui/useStableCallbacks'

type Tab = { name: keyof TabParams; label: string; icon: IconName }

/**
 * The order here is the order on screen. A name must be a key of TabParams and may differ from the
 * label: market is shown as 社交.
 */
const tabs: Tab[] = [
  { name: 'home', label: '首页', icon: 'home' },
  { name: 'market', label: '社交', icon: 'comment' },
  { name: 'trade', label: '交易', icon: 'trade' },
  { name: 'discover', label: '发现', icon: 'compass' },
  { name: 'assets', label: '资产', icon: 'assets' },
]

const WaitingDot = lazyAfterStart(() => import('../social/me/PendingDot'), 'PendingDot')

export function TabBar({ state, navigation }: BottomTabBarProps) {
  const hasNotice = useWalletNotices().visible.length > 0
  // Matching by name instead of by index keeps the highlight right even if this table and the
  // navigator list the tabs in different orders.
  const current = state.routes[state.index]?.name
  // TabButton is memoised, so its callback has to keep its identity. An inline arrow function here
  // would make all five buttons render again each time.
  const { open } = useStableCallbacks({ open: (name: Tab['name']) => navigation.navigate(name) })

  return (
    <View role="tablist" style={styles.bar}>
      {tabs.map((tab) => (
        <TabButton
          key={tab.name}
          tab={tab}
          focused={tab.name === current}
          hasNotice={tab.name === 'assets' && hasNotice}
          onOpen={open}
        />
      ))}
    </View>
  )
}

type ButtonProps = {
  tab: Tab
  focused: boolean
  hasNotice: boolean
  onOpen: (name: Tab['name']) => void
}

/** Memoised: three of the five buttons don't change when another tab opens. */
const TabButton = memo(function TabButton({ tab, focused, hasNotice, onOpen }: ButtonProps) {
  const t = useT()
  const { name, label, icon } = tab
  // This hides the imported color inside the component, which is why the two tones come from
  // theme.color.
  const color = focused ? theme.color.primaryH : theme.color.muted
  return (
    <Pressable
      style={styles.item}
      onPress={() => onOpen(name)}
      role="tab"
      aria-selected={focused}
      testID={`tab-${name}`}
    >
      {name === 'trade' ? (
        <View style={[styles.raised, { shadowOpacity: focused ? 0.5 : 0.35 }]}>
          <View style={styles.raisedFace}>
            <KorriGradient />
            <Icon name={icon} size={24} color="#FFFFFF" />
          </View>
        </View>
      ) : (
        <View>
          <Icon name={icon} size={22} color={color} />
          {hasNotice && <View style={styles.dot} testID="assets-dot" />}
          {name === 'market' && <WaitingDot style={styles.dot} />}
        </View>
      )}
      <OneLine style={focused ? styles.current : styles.label}>{t(label)}</OneLine>
    </Pressable>
  )
})

/**
 * The raised button needs two views: the outer one casts the shadow, and the inner one clips the
 * gradient to the circle. On iOS, overflow hidden on the outer view would cut off the shadow too.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    height: theme.tabBarH,
    backgroundColor: color.surface,
    borderTopWidth: 1,
    borderTopColor: color.border,
  },
  item: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', gap: 4, paddingBottom: 8 },
  label: { fontSize: 11, color: color.muted },
  current: { fontSize: 11, color: color.primaryH, fontFamily: ff.bodySemi },
  raised: {
    position: 'absolute',
    top: -18,
    width: 52,
    height: 52,
    borderRadius: 26,
    shadowColor: color.primary,
    shadowRadius: 10,
    shadowOffset: { width: 0, height: 4 },
    elevation: 8,
  },
  raisedFace: {
    ...centred,
    flex: 1,
    borderRadius: 26,
    borderWidth: 3,
    borderColor: color.surface,
    overflow: 'hidden',
  },
  dot: {
    position: 'absolute',
    top: -2,
    end: -4,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: color.redInk,
  },
})
