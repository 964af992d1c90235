import type { ComponentProps } from 'react'
import { Pressable } from 'react-native'

/** The base of all buttons, without any style. */
export const Touch = (props: ComponentProps<typeof Pressable>) => (
  <Pressable role="button" {...props} />
)
