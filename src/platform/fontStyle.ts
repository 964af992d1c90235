import { Platform, type TextStyle } from 'react-native'

const isWeb = Platform.OS === 'web'

/**
 * Our fonts only contain Latin letters. Browsers need a fallback, or they use a serif font for the others,
 * and the weight for bold letters in that fallback. The page's CSS disables synthetic bold for our own fonts,
 * which have a file for each weight. Phones get no weight, because they would apply synthetic bold.
 */
export const fontStyle = (face: string): TextStyle => ({
  fontFamily: isWeb ? `${face}, system-ui, sans-serif` : face,
  fontWeight: isWeb && /Bold$/.test(face) ? '700' : 'normal',
})
