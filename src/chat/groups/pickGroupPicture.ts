import { pickFromLibrary } from '../../media/pickFromLibrary'
import { PHOTOS_REFUSED, say } from '../actions/say'

/** A square picture of the user's choice as a data URL; null when there is none. */
export async function pickGroupPicture(): Promise<string | null> {
  const pick = await pickFromLibrary({
    base64: true,
    quality: 0.6,
    allowsEditing: true,
    aspect: [1, 1],
  })
  if (pick.status === 'denied') say(...PHOTOS_REFUSED)
  const [picture] = pick.status === 'ok' ? pick.assets : []
  return picture?.base64
    ? `data:${picture.mimeType || 'image/jpeg'};base64,${picture.base64}`
    : null
}
