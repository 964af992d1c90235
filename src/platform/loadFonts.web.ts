import type { LoadFonts } from './loadFonts.types'

export const loadFonts: LoadFonts = async (faces) => {
  // In a browser build the number that stands for a file is its address.
  const load = async ([name, file]: [string, unknown]) => {
    document.fonts.add(await new FontFace(name, `url("${file}")`).load())
  }
  await Promise.all(Object.entries(faces).map(load))
}
