/*
 * Puts a section's heading at the start of a row and its optional children, such as a badge, at
 * the far end.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Heading } from '../../ui/Text'
import { inRow, S } from '../../ui/theme'

export function SectionTitle({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <View style={{ ...inRow, justifyContent: 'space-between', marginTop: 24, marginBottom: 8 }}>
      <Heading style={S.heading}>{title}</Heading>
      {children}
    </View>
  )
}
