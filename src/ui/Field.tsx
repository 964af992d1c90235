/*
 * Uses one `label` for both the visible text and the input's accessible name. Remaining props come
 * after that `aria-label`, so a caller can still replace it.
 */
import type { ComponentProps } from 'react'
import { View, type ViewStyle } from 'react-native'
import { Text } from './Text'
import { TextInput } from './TextInput'
import { S } from './theme'

type Props = ComponentProps<typeof TextInput> & { label: string; around?: ViewStyle }

/** A text field with a label above it. */
export const Field = ({ label, around, style, ...input }: Props) => (
  <View style={around}>
    <Text style={S.label}>{label}</Text>
    <TextInput aria-label={label} style={[S.input, style]} {...input} />
  </View>
)
