/*
 * Stacks up to three bars above a group's messages: live rooms, the announcement, and a sideways
 * scrolling row of chips. A bar with nothing to show is left out, so a plain group may have none.
 * Live rooms and scene chips navigate from here, while a tap on a price chip is handed to the
 * caller through onTicker.
 */
import { useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet } from 'react-native'
import type { GroupDetail, GroupTicker } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { useLive } from '../../live/useLive'
import { truncateStart } from '../../platform/truncateStart'
import { isolate } from '../../ui/bidiText'
import { ExpandableRow } from '../../ui/ExpandableRow'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { GroupLiveBar } from '../groups/GroupLiveBar'
import type { GroupLive } from '../store/records'
import { Chip, GroupTickers } from './GroupTickers'

type Props = {
  lives?: GroupLive[]
  detail: GroupDetail
  onTicker: (ticker: GroupTicker) => void
}

/**
 * One shared array stands in for missing tickers, so the fallback keeps its identity from render
 * to render.
 */
const NONE: GroupTicker[] = []

/** Announcement, live rooms, links and prices at the top of a group. */
export function GroupBars({ lives = [], detail, onTicker }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  // The floating pill already shows the room that the user is in.
  const currentCode = useLive(({ room }) => room?.code)
  // With rooms A and B while the user is in A, only B is left. Outside a room currentCode is
  // undefined and removes no room that has a code.
  const others = lives.filter(({ code }) => code !== currentCode)
  const { announcement, sceneSwap, sceneDapp } = detail
  const tickers = detail.tickers ?? NONE
  // The timestamp makes the params differ on each tap, so a tap is still a change when the trade
  // tab already has seg set to swap.
  const openSwap = () =>
    navigate('Tabs', { screen: 'trade', params: { seg: 'swap', _ts: Date.now() } })
  return (
    <>
      {others.length > 0 && (
        <GroupLiveBar lives={others} onOpen={({ code }) => navigate('LiveRoom', { code })} />
      )}
      {!!announcement && <Announcement text={announcement} />}
      {(sceneSwap || sceneDapp || tickers.length > 0) && (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          style={{ flexGrow: 0, flexShrink: 0 }}
          contentContainerStyle={styles.chips}
        >
          {sceneSwap && <Scene icon="swap" label={t('闪兑')} onPress={openSwap} />}
          {sceneDapp && (
            <Scene
              icon="compass"
              label={sceneDapp.name || 'DApp'}
              onPress={() => navigate('DAppBrowser', { url: sceneDapp.url })}
            />
          )}
          <GroupTickers tickers={tickers} onTap={onTicker} />
        </ScrollView>
      )}
    </>
  )
}

/**
 * One line is shown until the row is opened, when an undefined numberOfLines lifts the limit. The
 * text is isolated so that, for instance, an Arabic announcement does not reorder the label and
 * colon before it.
 */
function Announcement({ text }: { text: string }) {
  const t = useT()
  return (
    <ExpandableRow style={{ ...styles.announcement, backgroundColor: color.primaryTint }}>
      {(isOpen) => (
        <>
          <Icon name="info" size={15} color={color.primary} />
          <Text numberOfLines={isOpen ? undefined : 1} style={styles.text}>
            {`${t('群公告')}: ${isolate(text)}`}
          </Text>
        </>
      )}
    </ExpandableRow>
  )
}

type SceneProps = { icon: 'swap' | 'compass'; label: string; onPress: () => void }

function Scene({ icon, label, onPress }: SceneProps) {
  // The label names truncateStart.style again, because a style prop after the spread replaces the
  // one that the spread brings.
  return (
    <Chip onPress={onPress}>
      <Icon name={icon} size={14} color={color.primary} />
      <Text {...truncateStart} style={[truncateStart.style, styles.sceneLabel]}>
        {label}
      </Text>
    </Chip>
  )
}

const styles = StyleSheet.create({
  announcement: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 7,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  text: { flex: 1, fontSize: 12, lineHeight: 17, color: color.text },
  chips: { gap: 8, paddingHorizontal: 12, paddingVertical: 7 },
  sceneLabel: { maxWidth: 160, fontSize: 12, fontWeight: '600' },
})
