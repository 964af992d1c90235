import { wait } from './durations'

/** The files of the theme's fonts. In the browser build, `require` returns their URLs. */
const files: Record<string, string> = {
  'Sora-SemiBold': require('@expo-google-fonts/sora/600SemiBold/Sora_600SemiBold.ttf'),
  'Sora-Bold': require('@expo-google-fonts/sora/700Bold/Sora_700Bold.ttf'),
  'Sora-ExtraBold': require('@expo-google-fonts/sora/800ExtraBold/Sora_800ExtraBold.ttf'),
  'Figtree-Regular': require('@expo-google-fonts/figtree/400Regular/Figtree_400Regular.ttf'),
  'Figtree-Medium': require('@expo-google-fonts/figtree/500Medium/Figtree_500Medium.ttf'),
  'Figtree-SemiBold': require('@expo-google-fonts/figtree/600SemiBold/Figtree_600SemiBold.ttf'),
  'SpaceMono-Regular': require('@expo-google-fonts/space-mono/400Regular/SpaceMono_400Regular.ttf'),
  'SpaceMono-Bold': require('@expo-google-fonts/space-mono/700Bold/SpaceMono_700Bold.ttf'),
}

/** The fonts of the tabs. Browsers load the others when a text needs them. */
const tabFonts = [
  'Sora-Bold',
  'Sora-ExtraBold',
  'Figtree-Regular',
  'Figtree-Medium',
  'Figtree-SemiBold',
]

/** On a slow connection, text in the system's font is better than none. */
const TIMEOUT_MS = 500

/** The URL of each font, for pages that can't access the fonts of this one. */
export const fontFiles = new Map(Object.entries(files))

const faces = Object.entries(files).map(
  ([name, file]) => new FontFace(name, `url("${file}")`, { display: 'swap' }),
)
for (const face of faces) document.fonts.add(face)

/** Resolves when the first fonts have loaded or failed, or after a timeout. */
export const fontsSettled = Promise.race([
  Promise.allSettled(
    faces.filter(({ family }) => tabFonts.includes(family)).map((face) => face.load()),
  ),
  wait(TIMEOUT_MS),
])
