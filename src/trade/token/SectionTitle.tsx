import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'

export function SectionTitle({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'space-between',
        marginTop: 24,
        marginBottom: 8,
      }}
    >
      <Text role="heading" style={S.heading}>
        {title}
      </Text>
      {children}
    </View>
  )
}
