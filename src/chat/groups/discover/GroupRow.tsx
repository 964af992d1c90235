/*
 * Shows one found group with its join mode, size, token and intro, and a button that enters,
 * applies or joins. It decides the wording alone; the press and the busy state belong to the
 * parent.
 */
import type { GroupSummary, JoinMode } from '../../../api/im'
import { type TranslateArgs, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { ItemRow } from '../../../ui/ItemRow'
import { PillButton } from '../../../ui/PillButton'
import { color } from '../../../ui/theme'
import { ChatAvatar } from '../../room/ChatAvatar'
import { Pill } from '../RolePill'

type Props = { group: GroupSummary; isJoining: boolean; onPress: () => void }

/**
 * Modes without an entry, such as `public`, fall back to the public label in the row. Each value
 * is an argument list that is spread into `t`.
 */
const MODES: Partial<Record<JoinMode, TranslateArgs>> = {
  apply: ['申请', '需审核'],
  token: ['持币'],
  paid: ['付费'],
}

export function GroupRow({ group, isJoining, onPress }: Props) {
  const t = useT()
  const { title, avatarUrl, intro, joinMode = 'public', memberCount = 0, token, joined } = group
  const minimum = joinMode === 'token' && token?.min ? ` ≥${token.min}` : ''
  const members = `${memberCount} ${t('人')}`.trim()
  // Absent parts are dropped before joining. Twelve members and a minimum of 100 ABC give `12 人 ·
  // $ABC ≥100`; outside the token mode the minimum is left out.
  const about = [members, token && `$${token.symbol}${minimum}`, intro].filter(Boolean)
  return (
    <ItemRow
      face={<ChatAvatar url={avatarUrl} size={48} />}
      title={title || t('群聊')}
      marks={<Pill text={t(...(MODES[joinMode] ?? ['公开', '公开群']))} />}
      about={
        <>
          <Icon name="user" size={12} color={color.muted} /> {about.join(' · ')}
        </>
      }
      lines={2}
      style={{ paddingHorizontal: 16, paddingVertical: 11 }}
    >
      <PillButton
        quiet={joined}
        label={t(joined ? '进入' : joinMode === 'apply' ? '申请' : '加入')}
        busy={isJoining}
        onPress={onPress}
      />
    </ItemRow>
  )
}
