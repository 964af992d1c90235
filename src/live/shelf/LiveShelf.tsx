/*
 * Draws a horizontal strip in the live room: a chip for the linked group, then one for each DApp.
 * It holds no state of its own. Taps go to the callbacks, and the caller passes `joining` back
 * while a join is running. The group's chip has two separate touch areas, one to join or enter and
 * one to forward.
 */
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import type { LinkedGroup, LiveDapp } from '../../api/live'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { membersText } from '../../chat/room/membersText'
import { dappHost } from '../../dapp/catalogue'
import { DappLogo } from '../../dapp/DappLogo'
import { useT } from '../../i18n/i18n'
import { truncateStart } from '../../platform/truncateStart'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, disc, ff, inRow } from '../../ui/theme'
import { LiveGlyph } from '../ui/LiveGlyph'

type Props = {
  group: LinkedGroup | null
  dapps: readonly LiveDapp[]
  /** True while the user joins the group. */
  joining: boolean
  /**
   * Also called for members, whose button reads 进入.
   */
  onJoinGroup: () => void
  onForwardGroup: () => void
  onOpenDapp: (dapp: LiveDapp) => void
}

/** The group and the DApps that the host linked to the room. */
export function LiveShelf({ group, dapps, joining, ...on }: Props) {
  const t = useT()
  // Returns null rather than an empty strip, whose bottom margin would still take up space. A
  // group or a single DApp is enough to show it.
  if (!group && !dapps.length) return null
  // `keyboardShouldPersistTaps` lets a chip react to the first tap while the keyboard is open;
  // otherwise that tap would only dismiss the keyboard. `flexGrow: 0` stops the scroll view from
  // filling the free height. A DApp's host is cut at its start, so that the end of the domain,
  // which tells whose site it is, stays readable beside a freely chosen name.
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, marginBottom: 8 }}
      contentContainerStyle={styles.strip}
    >
      {group && (
        <View style={styles.chip} testID="shelf-group">
          <Touch disabled={joining} onPress={on.onJoinGroup} style={styles.groupButton}>
            <ChatAvatar url={group.avatarUrl} size={30} />
            <View style={{ flexShrink: 1 }}>
              <OneLine style={styles.name}>{group.title || t('社群')}</OneLine>
              <OneLine style={styles.small}>{membersText(t, group.memberCount)}</OneLine>
            </View>
            <View style={[styles.pill, group.isMember && styles.memberPill]}>
              {joining ? (
                <ActivityIndicator size={12} color="#fff" />
              ) : (
                <Text style={styles.pillText}>{t(joinLabel(group))}</Text>
              )}
            </View>
          </Touch>
          <Touch
            aria-label={t('转发社群')}
            hitSlop={6}
            onPress={on.onForwardGroup}
            style={styles.forward}
          >
            <LiveGlyph name="share" size={14} />
          </Touch>
        </View>
      )}
      {dapps.map((dapp) => (
        <Touch key={dapp.url} onPress={() => on.onOpenDapp(dapp)} style={styles.chip}>
          <DappLogo privately url={dapp.url} name={dapp.name} size={22} />
          <View style={{ maxWidth: 150 }}>
            <OneLine style={styles.name}>{dapp.name}</OneLine>
            {/* The host chose the name. */}
            <Text {...truncateStart} style={[truncateStart.style, styles.small]}>
              {dappHost(dapp.url)}
            </Text>
          </View>
        </Touch>
      ))}
    </ScrollView>
  )
}

/**
 * Returns a source text for the caller to translate. Membership goes first: a member of a group
 * with `apply` mode gets 进入, not 申请. For others, any mode except `apply` reads 加入.
 */
function joinLabel({ isMember, joinMode }: LinkedGroup): string {
  if (isMember) return '进入'
  return joinMode === 'apply' ? '申请' : '加入'
}

/**
 * A long group title is cut before it can push the pill away: the button stops at 250, its text
 * column may shrink, and the pill keeps at least 44.
 */
const styles = StyleSheet.create({
  strip: { gap: 8, paddingHorizontal: 14 },
  chip: {
    ...inRow,
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 10,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  name: { fontFamily: ff.bodySemi, fontSize: 13, color: '#fff' },
  small: { fontSize: 11, color: 'rgba(255,255,255,0.75)' },
  groupButton: { ...inRow, gap: 8, maxWidth: 250 },
  pill: {
    ...centred,
    minWidth: 44,
    minHeight: 24,
    paddingHorizontal: 10,
    borderRadius: 999,
    backgroundColor: color.primaryH,
  },
  memberPill: { backgroundColor: 'rgba(255,255,255,0.22)' },
  pillText: { fontFamily: ff.bodySemi, fontSize: 12, color: '#fff' },
  forward: { ...disc(28), backgroundColor: 'rgba(255,255,255,0.18)' },
})
