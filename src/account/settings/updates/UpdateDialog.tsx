import { ScrollView, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { openUrl } from '../../../platform/links'
import { Modal } from '../../../platform/Modal'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import type { UpdateInfo } from './checkForUpdate'

/** Offers a newer app; a forced offer cannot be put away. */
export function UpdateDialog({ offer, onLater }: { offer: UpdateInfo; onLater: () => void }) {
  const t = useT()
  const title = [t('发现新版本'), offer.version].filter(Boolean).join(' ')

  return (
    <Modal
      visible
      transparent
      animationType="fade"
      onRequestClose={() => {
        if (!offer.force) onLater()
      }}
    >
      <View
        style={{
          flex: 1,
          alignItems: 'center',
          justifyContent: 'center',
          padding: 24,
          backgroundColor: 'rgba(0,0,0,0.55)',
        }}
      >
        <View
          style={{
            width: '100%',
            maxWidth: 360,
            padding: 20,
            gap: 14,
            borderRadius: theme.radius.xl,
            backgroundColor: theme.color.surface,
          }}
        >
          <Text style={{ fontFamily: theme.ff.bold, fontSize: 18, color: theme.color.text }}>
            {title}
          </Text>
          <ScrollView style={{ flexGrow: 0, maxHeight: 260 }}>
            <Text style={{ fontSize: 14, lineHeight: 21, color: theme.color.muted }}>
              {offer.notes || t('建议更新到最新版本以获得更好的体验与安全修复。')}
            </Text>
          </ScrollView>
          <GradientButton
            label={t('立即更新')}
            onPress={() => {
              if (offer.url) void openUrl(offer.url).catch(() => {}) // the dialog stays either way
            }}
          />
          {offer.force ? (
            <Text style={S.emptyText}>{t('当前版本过旧,需更新后继续使用')}</Text>
          ) : (
            <GradientButton tone="quiet" label={t('以后再说')} onPress={onLater} />
          )}
        </View>
      </View>
    </Modal>
  )
}
