import { Pressable, StyleSheet, View } from 'react-native'
import { CountBadge } from '../../chat/list/CountBadge'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { SEGMENTS, type Segment, segmentKeys } from './segments'

type Props = { segment: Segment | null; onChoose: (segment: Segment) => void }

export function SegmentRow({ segment, onChoose }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const unread = useChat(({ conversations }) =>
    conversations.reduce((sum, chat) => sum + (chat.muted ? 0 : chat.unread), 0),
  )

  return (
    <View role="tablist" style={styles.row}>
      {segmentKeys.map((key) => {
        const selected = key === segment
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={selected}
            onPress={() => onChoose(key)}
            style={[styles.segment, selected && styles.selected]}
          >
            <Text style={[styles.label, selected && styles.selectedLabel]}>
              {t(...SEGMENTS[key].label)}
            </Text>
            {key === 'msg' && <CountBadge count={unread} />}
          </Pressable>
        )
      })}
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      gap: 24,
      paddingHorizontal: 16,
      borderBottomWidth: 1,
      borderBottomColor: color.border,
    },
    segment: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 5,
      paddingVertical: 10,
      marginBottom: -1,
      borderBottomWidth: 2,
      borderBottomColor: 'transparent',
    },
    selected: { borderBottomColor: color.primary },
    label: { fontSize: 15, fontWeight: '600', color: color.muted },
    selectedLabel: { color: color.text },
  })
