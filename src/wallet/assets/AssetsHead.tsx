/*
 * Shows the active wallet on one side and the network filter on the other. Pressing the wallet
 * opens its management screen; pressing the network opens a picker. The chosen network belongs to
 * the parent, which gets each pick through `onNetwork` and passes it back as `network`. Only
 * whether the picker is open is kept here.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useWalletNotices } from '../../account/notices/useWalletNotices'
import { useSession } from '../../account/session'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useChains } from '../../chains/useChains'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, theme } from '../../ui/theme'
import { findNetwork } from '../pickers/customNetworks'
import { NetworkPicker } from '../pickers/NetworkPicker'

/** Shows the selected wallet and network. */
export function AssetsHead({
  network,
  onNetwork,
}: {
  /**
   * A chain key, or "ALL" for no filter. "ALL" has a translated label and no logo.
   */
  network: string
  onNetwork: (key: string) => void
}) {
  const t = useT()
  const { navigate } = useNavigation()
  const wallet = useSession((session) => session.wallet)
  // Puts a dot on the avatar while at least one wallet notice is visible.
  const hasNotice = useWalletNotices().visible.length > 0
  const chains = useChains()
  // Reset by the picker's `onClose` only; a pick itself goes straight to the parent.
  const [picking, setPicking] = useState(false)

  // Missing data has fallbacks: a wallet without a label gets a translated default name, and a
  // network that `findNetwork` doesn't know shows its key. The `hitSlop` of 7 enlarges both touch
  // areas beyond their visible edges.
  return (
    <View style={styles.top}>
      <Touch style={styles.wallet} hitSlop={7} onPress={() => navigate('WalletManage')}>
        <View>
          <Avatar colored seed={String(wallet?.id ?? 'w')} size={30} />
          {hasNotice && <View style={styles.dot} />}
        </View>
        <OneLine style={styles.walletName}>{wallet?.label || t('钱包 1')}</OneLine>
        <Icon name="chevron-down" size={16} color={color.muted} />
      </Touch>
      <Touch
        style={styles.network}
        hitSlop={7}
        onPress={() => setPicking(true)}
        testID="assets-network"
      >
        {network !== 'ALL' && <ChainLogo chainKey={network} size={18} />}
        <OneLine fit={0.75} style={{ flexShrink: 1, fontSize: 13 }}>
          {network === 'ALL' ? t('全部网络') : (findNetwork(network)?.name ?? network)}
        </OneLine>
        <Icon name="chevron-down" size={14} color={color.muted} />
      </Touch>
      <NetworkPicker
        visible={picking}
        chains={chains.map(({ key }) => key)}
        selected={network}
        includeAll
        onPick={onNetwork}
        onClose={() => setPicking(false)}
      />
    </View>
  )
}

/**
 * The wallet name shrinks and the network is capped at 45%, so that long names can't push each
 * other off the row. The dot uses `end` instead of `right`, so it changes sides in right-to-left
 * layouts.
 */
const styles = StyleSheet.create({
  top: { ...inRow, justifyContent: 'space-between', gap: 12 },
  wallet: { ...inRow, gap: 8, flexShrink: 1 },
  walletName: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 16, color: color.text },
  dot: {
    position: 'absolute',
    top: -1,
    end: -1,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: color.redInk,
  },
  network: {
    ...inRow,
    gap: 6,
    maxWidth: '45%',
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface,
  },
})
