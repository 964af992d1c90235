import { useEffect, useState } from 'react'

/** The files behind the theme's font faces. In a browser build such a file is its address. */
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

/** The address of each loaded face's file, for pages that cannot see the fonts of this one. */
export const fontFiles = new Map<string, string>()

async function load([name, file]: [string, string]) {
  document.fonts.add(await new FontFace(name, `url("${file}")`).load())
  fontFiles.set(name, file)
}

/** Without them, texts take the system's face. */
const settled = Promise.all(Object.entries(files).map(load)).catch(() => {})

/** True once the fonts have been loaded or have failed. */
export function useFontsSettled(): boolean {
  const [done, setDone] = useState(false)
  useEffect(() => {
    settled.then(() => setDone(true))
  }, [])
  return done
}
