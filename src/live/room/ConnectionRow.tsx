/*
 * Shows the state of the voice connection, a countdown to the room's end, and a scrollable row of
 * tools. The voice engine pushes its state into this component, while the store says whether this
 * room has credentials and when it ends. Both a tap on a failed state and a return to the screen
 * after the voice has ended lead to the store's `renewVoice`. `RoomTool` gives the built-in tools
 * and those passed as children the same look.
 */
import { useFocusEffect } from '@react-navigation/native'
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { clockText } from '../../format/times'
import { fmtT, isChinese, useI18n, useT } from '../../i18n/i18n'
import { hasEarpiece, useWaitsForTap } from '../../platform/rtc'
import type { RtcConnectionState } from '../../platform/rtc.types'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff, inRow } from '../../ui/theme'
import { LiveGlyph, type LiveGlyphName } from '../ui/LiveGlyph'
import { useLive } from '../useLive'
import { getLiveVoice } from '../voice/voiceEngine'
import { useNowSec } from './useNowSec'

/**
 * Covers each connection state, so a new one needs an entry here. The texts are source texts,
 * translated when shown.
 */
const STATES: Record<RtcConnectionState, { text: string; color: string }> = {
  connected: { text: '已连接', color: '#22C48A' },
  connecting: { text: '连接中', color: '#F59E0B' },
  reconnecting: { text: '重连中', color: '#F59E0B' },
  failed: { text: '连接失败', color: '#FF4D5E' },
  replaced: { text: '正在另一台设备收听', color: '#FF4D5E' },
}

/** The voice connection, the remaining time and the room's tools. */
export function ConnectionRow({ children }: { children: ReactNode }) {
  const t = useT()
  // Holds what the engine last reported, and "connecting" until its first report.
  const [voice, setVoice] = useState<RtcConnectionState>('connecting')
  // Without credentials, the engine's state belongs to another room.
  const state = useLive(({ rtc }) => !!rtc) ? voice : 'connecting'
  // Matters only once connected: the hint to tap the screen then replaces the "connected" text.
  // Other states keep their own text, since a tap would not bring sound yet.
  const isSilent = useWaitsForTap()
  const endsAt = useLive(({ room }) => room?.endsAt)
  const { renewVoice } = useLive.getState()
  // The effect returns the result of `onConnection`, which React calls on unmount to end the
  // subscription.
  useEffect(() => getLiveVoice().onConnection(setVoice), [])
  useFocusEffect(
    useCallback(() => {
      // Runs whenever the screen gains the focus, not just on mount. Without `useCallback`, the
      // effect would run again after every render.
      if (getLiveVoice().hasEnded()) void renewVoice()
    }, [renewVoice]),
  )

  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: STATES[state].color }]} />
      {state === 'failed' || state === 'replaced' ? (
        <Touch hitSlop={8} onPress={() => void renewVoice()}>
          <Text style={styles.text}>{`${t(STATES[state].text)} · ${t('重试')}`}</Text>
        </Touch>
      ) : (
        <Text style={styles.text}>
          {t(isSilent && state === 'connected' ? '点一下屏幕开始收听' : STATES[state].text)}
        </Text>
      )}
      {!!endsAt && <TimeLeft endsAt={endsAt} />}
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={{ flex: 1 }}
        contentContainerStyle={styles.tools}
      >
        {hasEarpiece && <SpeakerTool />}
        {children}
      </ScrollView>
    </View>
  )
}

/**
 * A component of its own, so that the clock renders only this pill and not the whole row. `endsAt`
 * is in seconds, like the clock: with 1000 and a clock of 940 it shows 60 seconds left. At 1005
 * the difference of -5 becomes 0, and the "ending soon" text appears.
 */
function TimeLeft({ endsAt }: { endsAt: number }) {
  const t = useT()
  const seconds = Math.max(0, endsAt - useNowSec())
  return (
    <View style={styles.time}>
      <Text style={styles.timeText}>
        {seconds ? fmtT(t('距结束 {time}'), { time: clockText(seconds) }) : t('即将结束')}
      </Text>
    </View>
  )
}

function SpeakerTool() {
  // The engine's value only sets the initial state. From then on the button shows its own copy,
  // because reading the engine would not trigger a render.
  const [isLoud, setLoud] = useState(getLiveVoice().isOnSpeakerphone)
  // Both calls use `isLoud` from the same render, so the button and the engine get the same new
  // value.
  const toggle = () => {
    setLoud(!isLoud)
    getLiveVoice().setSpeakerphone(!isLoud)
  }
  return (
    <RoomTool
      text={isLoud ? '扬声器' : '听筒'}
      glyph={isLoud ? 'loudspeaker' : 'earpiece'}
      onPress={toggle}
    />
  )
}

type ToolProps = {
  /** A source text. Only Chinese ones are short enough to appear beside a glyph. */
  text: string
  /**
   * Without a glyph, the text appears in every language.
   */
  glyph?: LiveGlyphName
  onPress: () => void
}

/** A button in this row. */
export function RoomTool({ text, glyph, onPress }: ToolProps) {
  // The label for screen readers is set in all cases, as a glyph alone would leave the button
  // without a name.
  const t = useT()
  const isShort = useI18n(({ lang }) => isChinese(lang))
  return (
    <Touch aria-label={t(text)} hitSlop={6} onPress={onPress} style={styles.tool}>
      {glyph && <LiveGlyph name={glyph} size={14} />}
      {(!glyph || isShort) && <Text style={styles.text}>{t(text)}</Text>}
    </Touch>
  )
}

const pill = {
  minHeight: 26,
  justifyContent: 'center',
  paddingHorizontal: 10,
  borderRadius: 999,
} as const

/**
 * `flexGrow` with `flex-end` pushes the tools to the end of the row while they fit; when they
 * don't, the content outgrows the view and scrolls.
 */
const styles = StyleSheet.create({
  row: { ...inRow, gap: 6, paddingHorizontal: 14, marginBottom: 8 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  text: { fontFamily: ff.bodyMed, fontSize: 12, color: '#fff' },
  time: { ...pill, backgroundColor: 'rgba(220,38,60,0.85)' },
  timeText: { fontFamily: ff.bodySemi, fontSize: 11, color: '#fff' },
  tools: { flexGrow: 1, justifyContent: 'flex-end', gap: 6 },
  tool: { ...pill, ...inRow, gap: 4, backgroundColor: 'rgba(0,0,0,0.32)' },
})
