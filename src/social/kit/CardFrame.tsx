import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { useThemedStyles } from '../../ui/theme'
import { makeCardStyles } from './makeCardStyles'

type Props = { onPress?: () => void; children: ReactNode }

/** Not a disabled button where it leads nowhere: that would tell off the buttons within. */
export function CardFrame({ onPress, children }: Props) {
  const { card } = useThemedStyles(makeCardStyles)
  if (!onPress) return <View style={card}>{children}</View>
  return (
    <Pressable onPress={onPress} style={card}>
      {children}
    </Pressable>
  )
}
