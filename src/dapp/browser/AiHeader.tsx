/*
 * Draws a title bar with a back button and a reload button, keeps no state of its own and leaves
 * both actions to its parent.
 */
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { Touch } from '../../ui/Touch'
import { tc } from '../../ui/tradePalette'

/** The product's own assistant is a page without an address bar. */
export function AiHeader({ onBack, onReload }: { onBack(): void; onReload(): void }) {
  const t = useT()
  return (
    <WalletHeader
      title={t('AI 助手')}
      onBack={onBack}
      right={
        <Touch aria-label={t('刷新')} hitSlop={10} onPress={onReload}>
          <Icon name="refresh" color={tc.text} />
        </Touch>
      }
    />
  )
}
