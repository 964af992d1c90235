import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { TileLabel } from '../../ui/TileLabel'
import { theme } from '../../ui/theme'
import { useWithWallet } from './useWithWallet'

/** The features that have no button of their own on the home tab. */
export function MoreSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  const { navigate } = useNavigation()
  const withWallet = useWithWallet()

  const actions: {
    key: string
    icon: IconName
    label: string
    open: () => void
  }[] = [
    {
      key: 'swap',
      icon: 'swap',
      label: '兑换',
      open: () => navigate('Tabs', { screen: 'trade', params: { seg: 'swap', _ts: Date.now() } }),
    },
    { key: 'gas', icon: 'fuel', label: 'Gas 费包', open: () => navigate('GasPack') },
    { key: 'airdrop', icon: 'sparkles', label: '空投', open: () => navigate('Airdrop') },
    {
      key: 'hongbao',
      icon: 'gift',
      label: '发红包',
      open: withWallet(() => navigate('CreateHongbao')),
    },
    {
      key: 'hongbaoMine',
      icon: 'packet',
      label: '我的红包',
      open: () => navigate('MyRedpackets'),
    },
    { key: 'invite', icon: 'user-plus', label: '邀请好友', open: () => navigate('Invite') },
    { key: 'history', icon: 'history', label: '历史记录', open: () => navigate('History') },
    { key: 'contacts', icon: 'book', label: '地址簿', open: () => navigate('Contacts') },
    { key: 'approvals', icon: 'shield', label: '授权管理', open: () => navigate('Approvals') },
    {
      key: 'walletconnect',
      icon: 'external-link',
      label: 'WalletConnect',
      open: () => navigate('WalletConnect'),
    },
    { key: 'settings', icon: 'gear', label: '设置', open: () => navigate('Settings') },
  ]

  return (
    <Sheet visible={visible} onClose={onClose} title={t('更多')}>
      <View style={styles.grid}>
        {actions.map(({ key, icon, label, open }) => (
          <Pressable
            key={key}
            style={styles.cell}
            accessibilityRole="button"
            testID={`more-${key}`}
            onPress={() => {
              onClose()
              open()
            }}
          >
            <View style={styles.tile}>
              <Icon name={icon} size={22} color={theme.color.primary} />
            </View>
            <TileLabel text={t(label)} style={styles.label} />
          </Pressable>
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 18, paddingVertical: 8 },
  cell: { width: '25%', alignItems: 'center', gap: 8, paddingHorizontal: 1 },
  tile: {
    width: 48,
    height: 48,
    borderRadius: theme.radius.lg,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.primaryTint,
  },
  label: { fontSize: 11, textAlign: 'center', color: theme.color.text },
})
