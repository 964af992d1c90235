import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useWalletNotices } from '../../account/notices/useWalletNotices'
import { useSession } from '../../account/session'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useChains } from '../../chains/useChains'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { findNetwork } from '../pickers/customNetworks'
import { NetworkPicker } from '../pickers/NetworkPicker'

/** Whose assets are shown, and on which network. */
export function AssetsHead({
  network,
  onNetwork,
}: {
  network: string
  onNetwork: (key: string) => void
}) {
  const t = useT()
  const { navigate } = useNavigation()
  const wallet = useSession((session) => session.wallet)
  const hasNotice = useWalletNotices().visible.length > 0
  const chains = useChains()
  const [picking, setPicking] = useState(false)

  return (
    <View style={styles.top}>
      <Pressable
        style={styles.wallet}
        hitSlop={7}
        onPress={() => navigate('WalletManage')}
        accessibilityRole="button"
      >
        <View>
          <Avatar colored seed={String(wallet?.id ?? 'w')} size={30} />
          {hasNotice && <View style={styles.dot} />}
        </View>
        <Text numberOfLines={1} style={styles.walletName}>
          {wallet?.label || t('钱包 1')}
        </Text>
        <Icon name="chevron-down" size={16} color={theme.color.muted} />
      </Pressable>
      <Pressable
        style={styles.network}
        hitSlop={7}
        onPress={() => setPicking(true)}
        accessibilityRole="button"
        testID="assets-network"
      >
        {network !== 'ALL' && <ChainLogo chainKey={network} size={18} />}
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.75}
          style={{ flexShrink: 1, fontSize: 13 }}
        >
          {network === 'ALL' ? t('全部网络') : (findNetwork(network)?.name ?? network)}
        </Text>
        <Icon name="chevron-down" size={14} color={theme.color.muted} />
      </Pressable>
      <NetworkPicker
        visible={picking}
        chains={chains.map(({ key }) => key)}
        selected={network}
        includeAll
        onPick={(key) => {
          onNetwork(key)
          setPicking(false)
        }}
        onClose={() => setPicking(false)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  wallet: { flexDirection: 'row', alignItems: 'center', gap: 8, flexShrink: 1 },
  walletName: {
    flexShrink: 1,
    fontFamily: theme.ff.bodySemi,
    fontSize: 16,
    color: theme.color.text,
  },
  dot: {
    position: 'absolute',
    top: -1,
    end: -1,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: theme.color.redInk,
  },
  network: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '45%',
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface,
  },
})
