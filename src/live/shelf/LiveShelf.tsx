import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import type { LinkedGroup, LiveDapp, LiveTicker } from '../../api/live'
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
import { shelfLook } from './shelfLook'
import { TickerChips } from './TickerChips'

type Props = {
  group: LinkedGroup | null
  tickers: readonly LiveTicker[]
  dapps: readonly LiveDapp[]
  /** The group is being joined. */
  joining: boolean
  onJoinGroup: () => void
  onForwardGroup: () => void
  onOpenTicker: (ticker: LiveTicker) => void
  onOpenDapp: (dapp: LiveDapp) => void
}

/** What the host linked to the room, for everybody in it. */
export function LiveShelf({ group, tickers, dapps, joining, ...on }: Props) {
  const t = useT()
  if (!group && !tickers.length && !dapps.length) return null
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, marginBottom: 8 }}
      contentContainerStyle={styles.strip}
    >
      {group && (
        <View style={shelfLook.chip} testID="shelf-group">
          <Touch disabled={joining} onPress={on.onJoinGroup} style={styles.groupButton}>
            <ChatAvatar url={group.avatarUrl} size={30} />
            <View style={{ flexShrink: 1 }}>
              <OneLine style={shelfLook.name}>{group.title || t('社群')}</OneLine>
              <OneLine style={shelfLook.small}>{membersText(t, group.memberCount)}</OneLine>
            </View>
            <View style={[styles.pill, group.isMember && styles.memberPill]}>
              {joining ? (
                <ActivityIndicator size={12} color="#fff" />
              ) : (
                <Text style={styles.pillText}>{t(wayIn(group))}</Text>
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
      <TickerChips tickers={tickers} onOpen={on.onOpenTicker} />
      {dapps.map((dapp) => (
        <Touch key={dapp.url} onPress={() => on.onOpenDapp(dapp)} style={shelfLook.chip}>
          <DappLogo unseen url={dapp.url} name={dapp.name} size={22} />
          <View style={{ maxWidth: 150 }}>
            <OneLine style={shelfLook.name}>{dapp.name}</OneLine>
            {/* The host chose the name. */}
            <Text {...truncateStart} style={[truncateStart.style, shelfLook.small]}>
              {dappHost(dapp.url)}
            </Text>
          </View>
        </Touch>
      ))}
    </ScrollView>
  )
}

function wayIn({ isMember, joinMode }: LinkedGroup): string {
  if (isMember) return '进入'
  return joinMode === 'apply' ? '申请' : '加入'
}

const styles = StyleSheet.create({
  strip: { gap: 8, paddingHorizontal: 14 },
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
