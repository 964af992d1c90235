/*
 * Shows the picture of a group and, given `onChange`, makes it a button that replaces the picture.
 * A press lets the user pick a square image, uploads it as a data URL and passes the address from
 * the answer to the caller. Nothing is kept here, so the new picture appears once the caller
 * passes a new `url`.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { Im } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { pickFromLibrary } from '../../media/pickFromLibrary'
import { showMessage } from '../../ui/dialogs'
import { Icon, type IconName } from '../../ui/Icon'
import { Touch } from '../../ui/Touch'
import { color, disc } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { PHOTOS_REFUSED } from '../actions/alerts'
import { ChatAvatar } from '../room/ChatAvatar'

type Props = {
  url?: string | null
  size: number
  icon: IconName
  /** Without it the picture can't be changed. */
  onChange?: (url: string) => unknown
}

/** The picture of a group, which the owner and admins can change. */
export function GroupPicture({ url, size, icon, onChange }: Props) {
  const t = useT()
  const { busy, run } = useBusy()
  const picture = <ChatAvatar url={url} size={size} />
  // Comes after the hooks, whose order must not depend on `onChange`.
  if (!onChange) return picture

  async function change() {
    // Without a picture, the change ends quietly.
    const data = await pickSquare()
    if (!data) return
    const stored = await Im.upload(data)
    // Awaited, so that a failure to save in the caller is reported like a failed upload.
    if (stored.url) await onChange?.(stored.url)
  }

  return (
    <Touch
      aria-label={t('更换头像')}
      aria-busy={busy}
      disabled={busy}
      onPress={() => run(change, '上传失败')}
    >
      {picture}
      <View style={styles.badge}>
        {busy ? (
          <ActivityIndicator size="small" color={color.onPrimary} />
        ) : (
          <Icon name={icon} size={13} color={color.onPrimary} />
        )}
      </View>
    </Touch>
  )
}

/** Lets the user pick a picture, and returns it as a data URL. */
async function pickSquare(): Promise<string | undefined> {
  const pick = await pickFromLibrary({
    base64: true,
    quality: 0.6,
    allowsEditing: true,
    aspect: [1, 1],
  })
  if (pick.status === 'denied') void showMessage(...PHOTOS_REFUSED)
  // Any outcome without a picture falls back to an empty object, which makes the result undefined.
  const { base64, mimeType } = (pick.status === 'ok' && pick.assets[0]) || {}
  // The type 'image/png' and the data 'AAAA' give 'data:image/png;base64,AAAA'. A picture without
  // a type is labelled as JPEG.
  return base64 && `data:${mimeType || 'image/jpeg'};base64,${base64}`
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
