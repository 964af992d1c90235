import {
  type ImageManipulatorContext,
  ImageManipulator as Library,
  SaveFormat,
} from 'expo-image-manipulator'

/** A local picture and its size in pixels. */
export type Picture = { uri: string; width: number; height: number }

// The type of the web version lacks this method.
const library = Library as unknown as { manipulate(uri: string): ImageManipulatorContext }

/** Edits a picture and saves it as a new JPEG file. */
export async function changePicture(
  uri: string,
  change: (picture: ImageManipulatorContext) => ImageManipulatorContext,
  quality = 0.92,
): Promise<Picture> {
  const changed = await change(library.manipulate(uri)).renderAsync()
  const {
    uri: file,
    width,
    height,
  } = await changed.saveAsync({
    format: SaveFormat.JPEG,
    compress: quality,
  })
  return { uri: file, width, height }
}

/** Returns the size after applying the orientation of the camera. */
export async function measurePicture(uri: string): Promise<Picture> {
  const { width, height } = await library.manipulate(uri).renderAsync()
  return { uri, width, height }
}
