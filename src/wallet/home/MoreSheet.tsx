/*
 * Shows a sheet of tiles that lead to further features. The tiles are first listed with
 * untranslated labels and plain handlers, then mapped once to translate each label and to close
 * the sheet before the action runs. The parent owns the visibility, so closing goes through
 * `onClose`.
 */
import { useNavigation } from '@react-navigation/native'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { color } from '../../ui/theme'
import { type Action, Tiles } from '../Tiles'
import { useRequireWallet } from './useRequireWallet'

/** Lists the features without a button on the home tab. */
export function MoreSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  const { navigate } = useNavigation()
  const withWallet = useRequireWallet()

  // Labels stay in the source language here, since the mapping below translates them. Only
  // creating a red packet is wrapped by `withWallet`; the other tiles navigate directly.
  const actions: Action[] = [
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

  /** Closes the sheet first. */
  const closing = actions.map(({ open, label, ...action }) => ({
    ...action,
    label: t(label),
    // The inner call reaches the `open` destructured from the action, not this method: a method's
    // name isn't a variable in its own body, so there is no recursion.
    open() {
      onClose()
      open()
    },
  }))

  return (
    <Sheet visible={visible} onClose={onClose} title={t('更多')}>
      <Tiles
        name="more"
        actions={closing}
        size={48}
        ground={color.primaryTint}
        labelSize={11}
        style={{ paddingVertical: 8 }}
      />
    </Sheet>
  )
}
