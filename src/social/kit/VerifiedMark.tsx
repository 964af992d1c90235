import { View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { color } from '../../ui/theme'

/** Stands after the name of a user whom the service has verified. */
export function VerifiedMark({ size = 14 }: { size?: number }) {
  return (
    <View style={{ flexShrink: 0 }}>
      <Icon name="verified" filled size={size} color={color.primary} />
    </View>
  )
}
