import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { LiveSchedule } from '../../api/live'
import { dayAndClock } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { LiveAvatar } from '../ui/LiveAvatar'

type Props = {
  schedule: LiveSchedule
  /** What can be done about it. */
  children: ReactNode
}

/** A live that is to come. */
export function ScheduleRow({ schedule, children }: Props) {
  const t = useT()
  const { hostUserId, hostAvatar, title, scheduledAt, remindCount = 0 } = schedule
  return (
    <View style={styles.row} testID={`schedule-${schedule.id}`}>
      <LiveAvatar userId={hostUserId} uri={hostAvatar} size={40} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={1} style={styles.about}>
          {`${dayAndClock(new Date(scheduledAt * 1000))} · ${remindCount} ${t('人预约')}`}
        </Text>
      </View>
      {children}
    </View>
  )
}

type DeedProps = {
  /** A source text, and the one for other languages where it means several things. */
  label: string
  clear?: string
  look?: 'filled' | 'tinted' | 'plain'
  onPress: () => void
}

export function ScheduleDeed({ label, clear, look = 'plain', onPress }: DeedProps) {
  const t = useT()
  const press = useSingleTap(onPress)
  return (
    <Pressable role="button" hitSlop={4} onPress={press} style={[styles.deed, looks[look]]}>
      <Text
        numberOfLines={1}
        style={[styles.label, { color: look === 'filled' ? '#fff' : theme.color.primary }]}
      >
        {t(label, clear)}
      </Text>
    </Pressable>
  )
}

const looks = StyleSheet.create({
  filled: { backgroundColor: theme.color.primary, borderColor: theme.color.primary },
  tinted: { backgroundColor: theme.color.primaryTint, borderColor: 'transparent' },
  plain: { borderColor: theme.color.border },
})

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: 14,
    backgroundColor: theme.color.surface,
  },
  title: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
  about: { marginTop: 2, fontSize: 12, color: theme.color.muted },
  deed: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 999,
    borderWidth: 1,
  },
  label: { fontFamily: theme.ff.bodySemi, fontSize: 13 },
})
