import { StyleSheet } from 'react-native'
import { ff, inRow } from '../../ui/theme'

/** How whatever stands on the room's shelf looks. */
export const shelfLook = StyleSheet.create({
  chip: {
    ...inRow,
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 10,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  name: { fontFamily: ff.bodySemi, fontSize: 13, color: '#fff' },
  small: { fontSize: 11, color: 'rgba(255,255,255,0.75)' },
})
