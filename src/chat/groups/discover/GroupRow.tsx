import { StyleSheet, View } from 'react-native'
import type { GroupSummary, JoinMode } from '../../../api/im'
import { useT, type Word } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PillButton } from '../../../ui/PillButton'
import { OneLine } from '../../../ui/Text'
import { color, inRow } from '../../../ui/theme'
import { ChatAvatar } from '../../room/ChatAvatar'

type Props = { group: GroupSummary; isJoining: boolean; onPress: () => void }

const MODES: Partial<Record<JoinMode, Word>> = {
  apply: ['申请', '需审核'],
  token: ['持币'],
  paid: ['付费'],
}

export function GroupRow({ group, isJoining, onPress }: Props) {
  const t = useT()
  const { title, avatarUrl, intro, joinMode = 'public', memberCount = 0, token, joined } = group
  const minimum = joinMode === 'token' && token?.min ? ` ≥${token.min}` : ''
  const action = joined ? '进入' : joinMode === 'apply' ? '申请' : '加入'

  return (
    <View style={styles.row}>
      <ChatAvatar url={avatarUrl} size={48} />
      <View style={{ flex: 1, gap: 3 }}>
        <View style={[styles.line, { flexWrap: 'wrap' }]}>
          <OneLine style={styles.title}>{title || t('群聊')}</OneLine>
          <OneLine style={styles.mode}>{t(...(MODES[joinMode] ?? ['公开', '公开群']))}</OneLine>
        </View>
        <View style={styles.line}>
          <Icon name="user" size={12} color={color.muted} />
          <OneLine style={styles.about}>
            {`${memberCount} ${t('人')}`.trim()}
            {!!token && ` · $${token.symbol}${minimum}`}
          </OneLine>
        </View>
        {!!intro && <OneLine style={styles.about}>{intro}</OneLine>}
      </View>
      <PillButton quiet={joined} label={t(action)} busy={isJoining} onPress={onPress} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, paddingHorizontal: 16, paddingVertical: 11 },
  line: { ...inRow, gap: 6 },
  title: { flexShrink: 1, fontSize: 15, fontWeight: '600', color: color.text },
  mode: {
    flexShrink: 0,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 11,
    color: color.muted,
    backgroundColor: color.surface2,
  },
  about: { flexShrink: 1, fontSize: 12, color: color.muted },
})
