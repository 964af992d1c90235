import type { ComponentProps } from 'react'
import { Pressable } from 'react-native'

/** What is tapped to do something, whatever it looks like. */
export const Touch = (props: ComponentProps<typeof Pressable>) => (
  <Pressable role="button" {...props} />
)
