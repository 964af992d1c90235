import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { GroupDetail, GroupTicker } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { useLive } from '../../live/useLive'
import { keepEnd } from '../../platform/keepEnd'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { GroupLiveBar } from '../groups/GroupLiveBar'
import type { GroupLive } from '../store/records'
import { GroupTickerBar } from './GroupTickerBar'

type Props = {
  lives?: GroupLive[]
  detail: GroupDetail
  onTicker: (ticker: GroupTicker) => void
}

/** What its owner and admins put at the top of a group's room. */
export function GroupBars({ lives = [], detail, onTicker }: Props) {
  const { navigate } = useNavigation()
  // A pill shows the room that I am in.
  const heldCode = useLive(({ room }) => room?.code)
  const others = lives.filter(({ code }) => code !== heldCode)
  const { announcement, sceneSwap, sceneDapp, tickers } = detail
  return (
    <>
      {others.length > 0 && (
        <GroupLiveBar lives={others} onOpen={({ code }) => navigate('LiveRoom', { code })} />
      )}
      {!!announcement && <Announcement text={announcement} />}
      {(sceneSwap || sceneDapp) && <Scenes swap={!!sceneSwap} dapp={sceneDapp} />}
      {Array.isArray(tickers) && tickers.length > 0 && (
        <GroupTickerBar tickers={tickers} onTap={onTicker} />
      )}
    </>
  )
}

function Announcement({ text }: { text: string }) {
  const t = useT()
  const { color } = useTheme()
  const { height } = useWindowDimensions()
  const [open, setOpen] = useState(false)
  return (
    <ScrollView
      style={[styles.notice, { maxHeight: height / 3, backgroundColor: color.primaryTint }]}
    >
      <Pressable
        role="button"
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={styles.announcement}
      >
        <Icon name="info" size={15} color={color.primary} />
        <Text numberOfLines={open ? undefined : 1} style={[styles.text, { color: color.text }]}>
          {`${t('群公告')}: ${text}`}
        </Text>
      </Pressable>
    </ScrollView>
  )
}

function Scenes({ swap, dapp }: { swap: boolean; dapp: GroupDetail['sceneDapp'] }) {
  const t = useT()
  const { navigate } = useNavigation()
  return (
    <View style={styles.scenes}>
      {swap && (
        <Scene
          isShort
          icon="swap"
          label={t('闪兑')}
          onPress={() =>
            navigate('Tabs', { screen: 'trade', params: { seg: 'swap', _ts: Date.now() } })
          }
        />
      )}
      {dapp && (
        <Scene
          icon="compass"
          label={dapp.name || 'DApp'}
          onPress={() => navigate('DAppBrowser', { url: dapp.url })}
        />
      )}
    </View>
  )
}

type SceneProps = {
  icon: 'swap' | 'compass'
  label: string
  /** Keeps its room beside the name of a site. */
  isShort?: boolean
  onPress: () => void
}

function Scene({ icon, label, isShort, onPress }: SceneProps) {
  const { color } = useTheme()
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={[
        styles.scene,
        { backgroundColor: color.surface, borderColor: color.border },
        isShort && { flexShrink: 0 },
      ]}
    >
      <Icon name={icon} size={14} color={color.primary} />
      <Text {...keepEnd} style={[keepEnd.style, styles.sceneLabel]}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  notice: { flexGrow: 0, flexShrink: 0 },
  announcement: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 7,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  text: { flex: 1, fontSize: 12, lineHeight: 17 },
  scenes: { flexDirection: 'row', gap: 8, paddingHorizontal: 12, paddingTop: 8 },
  scene: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderWidth: 1,
    borderRadius: 999,
    paddingHorizontal: 12,
    paddingVertical: 6,
  },
  sceneLabel: { flexShrink: 1, fontSize: 12, fontWeight: '600' },
})
