import { type ReactNode, useState } from 'react'
import { Pressable, ScrollView, useWindowDimensions, type ViewStyle } from 'react-native'

type Props = { style: ViewStyle; children: (isOpen: boolean) => ReactNode }

/** A row that a tap opens, and the next closes. However long it gets, the rest keeps most of the screen. */
export function Unfolding({ style, children }: Props) {
  const { height } = useWindowDimensions()
  const [isOpen, setOpen] = useState(false)
  return (
    <ScrollView style={{ flexGrow: 0, flexShrink: 0, maxHeight: height / 3 }}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={style}
      >
        {children(isOpen)}
      </Pressable>
    </ScrollView>
  )
}
