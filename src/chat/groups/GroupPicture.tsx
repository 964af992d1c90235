import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { color, disc } from '../../ui/theme'
import { ChatAvatar } from '../room/ChatAvatar'

type Props = {
  url?: string | null
  size: number
  icon: IconName
  isUploading: boolean
  /** Without it the picture is only shown. */
  onChange?: () => void
}

/** The picture of a group, with the way to change it. */
export function GroupPicture({ url, size, icon, isUploading, onChange }: Props) {
  const t = useT()
  const picture = <ChatAvatar url={url} size={size} />
  if (!onChange) return picture
  return (
    <Pressable
      role="button"
      aria-label={t('更换头像')}
      aria-busy={isUploading}
      disabled={isUploading}
      onPress={onChange}
    >
      {picture}
      <View style={styles.badge}>
        {isUploading ? (
          <ActivityIndicator size="small" color={color.onPrimary} />
        ) : (
          <Icon name={icon} size={13} color={color.onPrimary} />
        )}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  badge: {
    ...disc(26),
    position: 'absolute',
    end: -6,
    bottom: -6,
    borderWidth: 2,
    borderColor: color.bg,
    backgroundColor: color.primaryH,
  },
})
