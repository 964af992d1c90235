import { StyleSheet } from 'react-native'
import { theme } from '../../ui/theme'

/** How whatever stands on the room's shelf looks. */
export const shelfLook = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 10,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  name: { fontFamily: theme.ff.bodySemi, fontSize: 13, color: '#fff' },
  small: { fontSize: 11, color: 'rgba(255,255,255,0.75)' },
})
