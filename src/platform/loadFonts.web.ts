import type { LoadFonts } from './loadFonts.types'

/** The address of each face's file, for pages that cannot see the fonts of this one. */
export const fontFiles = new Map<string, string>()

export const loadFonts: LoadFonts = async (faces) => {
  // In a browser build the number that stands for a file is its address.
  const load = async ([name, file]: [string, unknown]) => {
    document.fonts.add(await new FontFace(name, `url("${file}")`).load())
    fontFiles.set(name, String(file))
  }
  await Promise.all(Object.entries(faces).map(load))
}
