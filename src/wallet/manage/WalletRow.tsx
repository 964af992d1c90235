/*
 * Draws one wallet of the list: avatar, name, badges, value and buttons, with the addresses below
 * while it is open. The row keeps no open state: a press reports through `onToggle`, and the
 * parent answers with a new `isOpen`. Addresses pass through `shownAddresses` and `addrGroups`
 * before they are drawn, so the EVM chains appear as one line.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { isUnchecked, shownAddresses } from '../../account/checkedAddresses'
import { UNCHECKED } from '../../account/notices/ReadOnlyBanner'
import type { useWalletActions } from '../../account/notices/useWalletActions'
import type { WalletRecord } from '../../account/session'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { formatDollars } from '../../format/figures'
import { recognizableAddress } from '../../format/shortAddress'
import { fmtT, useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { copyText } from '../../ui/copyText'
import { Icon } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { PillButton } from '../../ui/PillButton'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, ff, inRow, S } from '../../ui/theme'
import { type AddressGroup, addrGroups } from './addressGroups'
import { WalletBadges } from './WalletBadges'

/**
 * The parent decides what depends on the other wallets: the numbering, which row is open and which
 * is last.
 */
type Props = {
  wallet: WalletRecord
  /** Counted from 1. */
  position: number
  /**
   * Hides both ways of switching: the button in the row and the link below the addresses.
   */
  isActive: boolean
  isOpen: boolean
  /**
   * The last row drops its lower border, as the list ends there.
   */
  isLast: boolean
  /**
   * One set for the whole list, so a running backup disables the backup badge in every row.
   */
  actions: ReturnType<typeof useWalletActions>
  onToggle: () => void
  onSwitch: () => void
  onSettings: () => void
}

/** One wallet, with its addresses when expanded. */
export function WalletRow(props: Props) {
  const t = useT()
  const { wallet, isActive, isOpen, onToggle, onSwitch } = props
  const groups = addrGroups(shownAddresses(wallet).addresses)

  // `hasLocalShare` has three states. While it is undefined, an open row draws neither addresses
  // nor the note about unchecked ones. Only when it is true are unchecked addresses labelled as
  // receive-only. The value reads `$--` only if it is undefined, so a real zero is still
  // formatted. The perps amount appears from 0.01 upwards, which hides missing and tiny values. An
  // empty name falls back to the position, for example `wallet 3`.
  return (
    <View style={[styles.frame, props.isLast && { borderBottomWidth: 0 }]}>
      {/* Hidden from screen readers, which use the arrow. The badges inside are buttons themselves. */}
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={onToggle}
        style={styles.row}
        testID={`wallet-${wallet.id}`}
      >
        <Avatar colored seed={String(wallet.id)} size={40} />
        <View style={{ flex: 1, minWidth: 110, gap: 4 }}>
          <View style={styles.titleLine}>
            <OneLine style={styles.title}>{wallet.label || `wallet ${props.position}`}</OneLine>
            <Text style={S.hint}>#{wallet.id}</Text>
            <WalletBadges wallet={wallet} isActive={isActive} actions={props.actions} />
          </View>
          <Text style={S.hint}>
            {wallet.totalUsd === undefined ? '$--' : formatDollars(wallet.totalUsd)}
          </Text>
          {(wallet.perpsUsd ?? 0) >= 0.01 && (
            <Text style={S.hint}>
              {fmtT(t('合约账户另有 {amount}'), { amount: formatDollars(wallet.perpsUsd) })}
            </Text>
          )}
        </View>
        <View style={styles.buttons}>
          {!isActive && <PillButton label={t('切换')} onPress={onSwitch} />}
          <Touch
            onPress={props.onSettings}
            style={styles.small}
            hitSlop={{ top: 6, bottom: 6 }}
            aria-label={t('设置')}
          >
            <Icon name="gear" size={16} color={color.muted} />
          </Touch>
          <Touch
            onPress={onToggle}
            style={styles.small}
            hitSlop={{ top: 6, bottom: 6 }}
            aria-label={t(isOpen ? '收起' : '展开')}
            aria-expanded={isOpen}
          >
            <View style={isOpen && { transform: 'rotate(180deg)' }}>
              <Icon name="chevron-down" size={18} color={color.muted} />
            </View>
          </Touch>
        </View>
      </Pressable>
      {isOpen && (
        <View style={styles.addresses}>
          {wallet.hasLocalShare !== undefined &&
            groups.map((group) => (
              <AddressLine
                key={group.key}
                group={group}
                receivesOnly={wallet.hasLocalShare && isUnchecked(wallet, group.address)}
              />
            ))}
          {wallet.hasLocalShare !== undefined &&
            groups.some(({ address }) => isUnchecked(wallet, address)) && (
              <Text style={{ fontSize: 13, lineHeight: 19, color: color.redInk }}>
                {t(UNCHECKED)}
              </Text>
            )}
          {!isActive && <LinkButton label={t('切换到此钱包')} onPress={onSwitch} />}
        </View>
      )}
    </View>
  )
}

/**
 * One address with its chain. A press copies the whole address, whatever form
 * `recognizableAddress` displays. The receive-only label is longer and may take a second line, so
 * that its warning isn't cut off.
 */
function AddressLine(props: { group: AddressGroup; receivesOnly?: boolean }) {
  const t = useT()
  const { key, label, address } = props.group
  return (
    <Touch style={styles.address} onPress={() => void copyText(address)}>
      <ChainLogo chainKey={key === 'EVM' ? 'ETH' : key} size={18} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={props.receivesOnly ? 2 : 1} style={S.small}>
          {props.receivesOnly ? fmtT(t('{chain} · 只能收款'), { chain: label }) : label}
        </Text>
        <Text style={{ fontFamily: ff.mono, fontSize: 12, color: color.text }}>
          {recognizableAddress(address)}
        </Text>
      </View>
      <Text style={{ fontSize: 13, color: color.blueInk }}>{t('复制')}</Text>
    </Touch>
  )
}

/**
 * Between the two icon buttons, the side margins of -6 use up the gap of 12, so their areas meet
 * without overlapping. That is why their `hitSlop` extends only up and down.
 */
const styles = StyleSheet.create({
  small: { ...centred, minWidth: 32, minHeight: 32, marginHorizontal: -6 },
  frame: { borderBottomWidth: 1, borderBottomColor: color.border },
  row: { ...inRow, flexWrap: 'wrap', gap: 12, paddingVertical: 14 },
  /** Wraps below the name if both don't fit. */
  buttons: { ...inRow, gap: 12, marginStart: 'auto' },
  titleLine: { ...inRow, flexWrap: 'wrap', gap: 6 },
  title: { fontFamily: ff.bodySemi, fontSize: 15, color: color.text, flexShrink: 1 },
  addresses: { paddingBottom: 14, gap: 4 },
  address: { ...inRow, gap: 10, paddingVertical: 7 },
})
