import { type ReactNode, useState } from 'react'
import { ScrollView, useWindowDimensions, type ViewStyle } from 'react-native'
import { Touch } from './Touch'

type Props = { style: ViewStyle; children: (isOpen: boolean) => ReactNode }

/** A row that expands and collapses when tapped. Its content has a limited height and scrolls. */
export function ExpandableRow({ style, children }: Props) {
  const { height } = useWindowDimensions()
  const [isOpen, setOpen] = useState(false)
  return (
    <ScrollView style={{ flexGrow: 0, flexShrink: 0, maxHeight: height / 3 }}>
      <Touch aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={style}>
        {children(isOpen)}
      </Touch>
    </ScrollView>
  )
}
