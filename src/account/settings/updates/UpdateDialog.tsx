/*
 * Shows the version and notes of an offer above a button that opens its download link.
 * `offer.force` decides both ways out: it replaces the "later" button with a hint and makes the
 * card's close request do nothing. The parent owns the visibility and has to remove the dialog in
 * `onLater`.
 */
import { ScrollView } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { openUrl } from '../../../platform/links'
import { DialogCard } from '../../../ui/DialogCard'
import { Text } from '../../../ui/Text'
import { color, ff, S } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import type { UpdateInfo } from './checkForUpdate'

/** Offers a newer version. A forced update can't be dismissed. */
export function UpdateDialog({ offer, onLater }: { offer: UpdateInfo; onLater: () => void }) {
  const t = useT()
  // Without a version the title is the translated text alone, with no trailing space.
  const title = [t('发现新版本'), offer.version].filter(Boolean).join(' ')

  return (
    <DialogCard keepOpen onClose={() => !offer.force && onLater()} style={{ gap: 14 }}>
      <Text style={{ fontFamily: ff.bold, fontSize: 18, color: color.text }}>{title}</Text>
      <ScrollView style={{ flexGrow: 0, maxHeight: 260 }}>
        <Text style={{ fontSize: 14, lineHeight: 21, color: color.muted }}>
          {offer.notes || t('建议更新到最新版本以获得更好的体验与安全修复。')}
        </Text>
      </ScrollView>
      <GradientButton
        label={t('立即更新')}
        onPress={() => {
          // A rejected link is swallowed here, so the user can press again.
          if (offer.url) void openUrl(offer.url).catch(() => {}) // the dialog stays open
        }}
      />
      {offer.force ? (
        <Text style={S.emptyText}>{t('当前版本过旧,需更新后继续使用')}</Text>
      ) : (
        <GradientButton tone="quiet" label={t('以后再说')} onPress={onLater} />
      )}
    </DialogCard>
  )
}
