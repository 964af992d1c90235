/*
 * Takes a photo from the library, shrinks it if it is large, and uploads the result. Errors reach
 * the caller.
 */
import { PHOTOS_REFUSED } from '../../chat/actions/alerts'
import { changePicture } from '../../chat/compose/pictures'
import { uploadMedia } from '../../chat/store/uploadMedia'
import { pickFromLibrary } from '../../media/pickFromLibrary'
import { showMessage } from '../../ui/dialogs'

const MAX_LENGTH = 1600

/** Lets the user choose a picture and uploads it. Returns its URL, or null without a choice. */
export async function pickCover(): Promise<string | null> {
  const pick = await pickFromLibrary()
  if (pick.status === 'denied') void showMessage(...PHOTOS_REFUSED)
  // Any status but `ok` leaves `photo` undefined, which ends in null.
  const [photo] = pick.status === 'ok' ? pick.assets : []
  if (!photo) return null

  const { uri, width, height } = photo
  const shrink = Math.max(width, height) > MAX_LENGTH
  // A 4000 by 3000 photo gets width 1600, a 3000 by 4000 one height 1600.
  const longerSide = width >= height ? { width: MAX_LENGTH } : { height: MAX_LENGTH }
  const cover = await changePicture(
    uri,
    (picture) => (shrink ? picture.resize(longerSide) : picture),
    0.9,
  )
  return uploadMedia('image', cover.uri)
}
