/*
 * Shows a sheet of tappable rows, driven wholly by the `menu` prop: a value opens it and null
 * closes it. The caller owns that state, so `onClose` has to clear it. The title and hint are
 * passed on as given, while row labels are translated here.
 */
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff } from '../../ui/theme'

/** `label` is a source text. */
export type MenuRow = { label: string; danger?: boolean; run: () => void }

export type Menu = {
  title: string
  hint?: string
  logo?: ReactNode
  /**
   * Rows are keyed by `label`, so labels within one menu must differ.
   */
  rows: MenuRow[]
}

export function ActionMenu({ menu, onClose }: { menu: Menu | null; onClose: () => void }) {
  const t = useT()
  // Closes before running the row. In the other order, a row that opens a second menu through the
  // same state would have it cleared at once.
  const choose = (row: MenuRow) => {
    onClose()
    row.run()
  }
  return (
    <Sheet visible={!!menu} onClose={onClose} title={menu?.title ?? ''} logo={menu?.logo} scroll>
      {!!menu?.hint && <Text style={styles.hint}>{menu.hint}</Text>}
      {menu?.rows.map((row) => (
        <Touch key={row.label} onPress={() => choose(row)} style={styles.row}>
          <Text style={[styles.label, row.danger && { color: color.redInk }]}>{t(row.label)}</Text>
        </Touch>
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  hint: { marginBottom: 6, fontSize: 13, color: color.muted },
  row: {
    minHeight: 50,
    justifyContent: 'center',
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.border,
  },
  label: { fontFamily: ff.bodyMed, fontSize: 16, color: color.text },
})
