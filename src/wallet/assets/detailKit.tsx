/*
 * Holds the pieces that the detail pages have in common: a small heading, a titled card and the
 * copying of a contract address with its fixed message.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { copyText } from '../../ui/copyText'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'

export const DetailTitle = ({ title }: { title: string }) => (
  <Text style={styles.section}>{title}</Text>
)

/**
 * The heading sits above the card, not inside it. Use DetailTitle alone for content without a
 * card, as the transaction list does.
 */
export function DetailSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <>
      <DetailTitle title={title} />
      <View style={[S.card, { paddingVertical: 4 }]}>{children}</View>
    </>
  )
}

export const copyContract = (contract: string) => copyText(contract, '已复制合约地址')

const styles = StyleSheet.create({
  section: {
    marginTop: 8,
    marginBottom: 8,
    marginStart: 4,
    fontSize: 12,
    letterSpacing: 0.6,
    textTransform: 'uppercase',
    fontFamily: ff.bodySemi,
    color: color.muted,
  },
})
