/*
 * Draws a choice among options in three looks: wrapping pills, underlined tabs and a segmented
 * track. None of them keeps the selection. The caller passes `value`, each option compares its own
 * key with it while rendering, and a press only hands the key to `onChange`, so the look changes
 * once the caller passes the new value. `Segments` is `Pills` with the tab role, and `Pills` draws
 * each option with `Pill`.
 */
import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { OneLine, Text } from './Text'
import { TileLabel } from './TileLabel'
import { centred, color, inRow, S, theme } from './theme'
import { TR, tc } from './tradePalette'

/**
 * The optional fields depend on the control: `dot` is drawn by pills, `mark` by `Tabs`, and
 * `disabled` is read by `Tabs` and `Segmented`.
 */
type Option<Key extends string> = {
  key: Key
  /** Translated. */
  label: string
  disabled?: boolean
  /** Colour of the dot for unread items. */
  dot?: string
  /** Displayed after the label. */
  mark?: ReactNode
}

type Props<Key extends string> = {
  options: readonly Option<Key>[]
  /**
   * With null no option is selected, because no key equals it.
   */
  value: Key | null
  /**
   * Also called when the selected option is pressed again, so the handler must cope with an
   * unchanged key.
   */
  onChange: (key: Key) => void
}

type PillsProps<Key extends string> = Props<Key> & { role: 'tab' | 'radio'; label?: string }

/**
 * The outer `label` names the whole group for screen readers. Inside the loop, `label` is the text
 * of one option.
 */
export const Pills = <Key extends string>({ role, label, ...props }: PillsProps<Key>) => (
  <View role={role === 'tab' ? 'tablist' : 'radiogroup'} aria-label={label} style={pillRow}>
    {props.options.map(({ key, label, dot }) => {
      const on = key === props.value
      return (
        <Pill
          key={key}
          role={role}
          on={on}
          label={label}
          dot={dot}
          onPress={() => props.onChange(key)}
        />
      )
    })}
  </View>
)

/** A row of pills that filter a list. */
export const Segments = <Key extends string>(props: Props<Key>) => <Pills role="tab" {...props} />

type PillProps = {
  /**
   * `Pills` passes only the first two roles. A checkbox is for callers that place a `Pill`
   * themselves.
   */
  role: 'tab' | 'radio' | 'checkbox'
  label: string
  on: boolean
  dot?: string
  onPress: () => void
}

/** One option of a `pillRow`. */
export function Pill({ role, label, on, dot, onPress }: PillProps) {
  // Tabs report their state as selected, radios and checkboxes as checked.
  const state = role === 'tab' ? { 'aria-selected': on } : { 'aria-checked': on }
  return (
    <Pressable role={role} {...state} onPress={onPress} style={pills.area}>
      <View style={[pills.pill, on && pills.selected]}>
        <Text style={[pills.label, on && pills.selectedLabel]}>{label}</Text>
        {dot && <View style={[pills.dot, { backgroundColor: dot }]} />}
      </View>
    </Pressable>
  )
}

/** Tabs within a page. With `wide`, they share the whole width. */
export function Tabs<Key extends string>({
  value,
  options,
  onChange,
  wide = false,
}: Props<Key> & { wide?: boolean }) {
  // With `wide`, the tabs split the spare width equally on top of their own content, so a longer
  // label still gets a wider tab.
  return (
    <View role="tablist" style={[tabs.row, { gap: wide ? 8 : 24 }]}>
      {options.map(({ key, label, disabled, mark }) => (
        <Pressable
          key={key}
          role="tab"
          aria-selected={key === value}
          disabled={disabled}
          hitSlop={6}
          onPress={() => onChange(key)}
          style={[tabs.tab, wide && { flexGrow: 1 }, key === value && tabs.selected]}
        >
          <OneLine fit={0.75} style={[tabs.label, key === value && S.text]}>
            {label}
          </OneLine>
          {mark}
        </Pressable>
      ))}
    </View>
  )
}

type SegmentedProps<Key extends string> = Props<Key> & {
  /** Translated name of the choice. */
  label?: string
  /**
   * Height of the whole track. Its padding of 4 is inside, so at 46 the options are 46 - 2 * 4 =
   * 38 high.
   */
  height?: number
  /** Colour of the selected option, such as green for "buy". */
  color?: string
  /**
   * Applied last, so it can override the height and the background of the track.
   */
  style?: StyleProp<ViewStyle>
}

/** A segmented control. */
export function Segmented<Key extends string>({
  label: choice,
  options,
  value,
  onChange,
  height = 46,
  color,
  style,
}: SegmentedProps<Key>) {
  // In this function `color` is the prop and hides the imported palette, so the fixed colours come
  // from `tc`.
  return (
    <View
      role="radiogroup"
      aria-label={choice}
      style={[track.track, { height, backgroundColor: tc.segTrack }, style]}
    >
      {options.map(({ key, label, disabled }) => {
        const on = key === value
        // A custom `color` fills the selected option and needs white text. Without one the fill is
        // white, so the text is blue.
        const chosenText = color ? tc.onBlue : tc.segActiveText
        return (
          <Pressable
            key={key}
            role="radio"
            aria-checked={on}
            disabled={disabled}
            hitSlop={{ top: 6, bottom: 6 }}
            onPress={() => onChange(key)}
            style={[track.option, on && { backgroundColor: color ?? tc.segActive }]}
          >
            <TileLabel
              text={label}
              style={[track.label, { color: on ? chosenText : tc.segText }]}
            />
          </Pressable>
        )
      })}
    </View>
  )
}

export const pillRow: ViewStyle = { flexDirection: 'row', flexWrap: 'wrap', gap: 8 }

/**
 * At its minimum height, a pill of 32 has a touch area of 32 + 6 + 6 = 44, while the negative
 * margins keep its place in the layout at 32.
 */
const pills = StyleSheet.create({
  // Enlarges the touch area without changing the layout.
  area: { paddingVertical: 6, marginVertical: -6 },
  pill: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface2,
  },
  selected: { backgroundColor: color.primaryH },
  label: { fontSize: 13, fontWeight: '600', color: color.muted },
  selectedLabel: { color: '#fff' },
  dot: { position: 'absolute', top: 2, end: 2, width: 8, height: 8, borderRadius: 4 },
})

/**
 * The bottom margin of -1 lets the underline of a tab cover the row's border. Unselected tabs keep
 * a transparent underline, so selecting one doesn't move its label.
 */
const tabs = StyleSheet.create({
  row: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: color.border },
  tab: {
    ...inRow,
    flexShrink: 1,
    justifyContent: 'center',
    gap: 5,
    minHeight: 44,
    marginBottom: -1,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  selected: { borderBottomColor: color.primary },
  label: { flexShrink: 1, fontSize: 15, fontWeight: '600', color: color.muted },
})

/**
 * `flex: 1` makes all options equally wide, whatever their labels.
 */
const track = StyleSheet.create({
  track: { flexDirection: 'row', padding: 4, borderRadius: TR.radius.sm + 2 },
  option: { ...centred, flex: 1, paddingHorizontal: 4, borderRadius: TR.radius.sm },
  label: { fontSize: 14, lineHeight: 17, fontWeight: '700', textAlign: 'center' },
})
