import { useEffect, useState } from 'react'
import { loadFonts } from '../platform/loadFonts'

/** The files behind the theme's font faces. */
const faces = {
  'Sora-SemiBold': require('@expo-google-fonts/sora/600SemiBold/Sora_600SemiBold.ttf'),
  'Sora-Bold': require('@expo-google-fonts/sora/700Bold/Sora_700Bold.ttf'),
  'Sora-ExtraBold': require('@expo-google-fonts/sora/800ExtraBold/Sora_800ExtraBold.ttf'),
  'Figtree-Regular': require('@expo-google-fonts/figtree/400Regular/Figtree_400Regular.ttf'),
  'Figtree-Medium': require('@expo-google-fonts/figtree/500Medium/Figtree_500Medium.ttf'),
  'Figtree-SemiBold': require('@expo-google-fonts/figtree/600SemiBold/Figtree_600SemiBold.ttf'),
  'SpaceMono-Regular': require('@expo-google-fonts/space-mono/400Regular/SpaceMono_400Regular.ttf'),
  'SpaceMono-Bold': require('@expo-google-fonts/space-mono/700Bold/SpaceMono_700Bold.ttf'),
}

/** Without them, texts take the system's face. */
const settled = loadFonts(faces).catch(() => {})

/** True once the fonts have been loaded or have failed. */
export function useFontsSettled(): boolean {
  const [done, setDone] = useState(false)
  useEffect(() => {
    settled.then(() => setDone(true))
  }, [])
  return done
}
