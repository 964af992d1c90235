/*
 * Shows the inbox as a list grouped by day, with a filter by box unless the screen was opened in
 * social mode. The chosen box and the language determine which pages useInboxPages delivers, while
 * the unread counts come from the shared useInbox store. Tapping an entry marks it as read and
 * then follows its target, if it has one.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { SectionList, StyleSheet, View } from 'react-native'
import type { InboxItem } from '../../api/account'
import { isChinese, type TranslateArgs, useI18n, useT } from '../../i18n/i18n'
import { openSmartLink } from '../../links/smartLinks'
import { openTarget } from '../../navigation/navigationRef'
import { useParams } from '../../navigation/useParams'
import { RefreshControl } from '../../platform/RefreshControl'
import { EmptyState, ErrorState, ListFooter } from '../../ui/EmptyState'
import { HeaderAction, Screen } from '../../ui/headers'
import { Spinner } from '../../ui/ScreenFrame'
import { Segments } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { useInbox } from '../../wallet/home/useInbox'
import { groupByDay } from './days'
import { InboxRow } from './InboxRow'
import { inboxTarget } from './inboxTarget'
import { type Box, useInboxPages } from './useInboxPages'

/**
 * Each label is a list of arguments that is spread into t, so an entry can pass a second one, as
 * tx does. The social box is missing here because the tabs are hidden in social mode.
 */
const boxes: { box: Box; label: TranslateArgs }[] = [
  { box: 'all', label: ['全部'] },
  { box: 'tx', label: ['交易', '交易记录'] },
  { box: 'security', label: ['安全'] },
  { box: 'notice', label: ['公告'] },
]

const EMPTY_TEXTS: Record<Box, string> = {
  all: '暂无消息',
  tx: '还没有交易消息',
  security: '没有安全提醒',
  notice: '暂无公告',
  social: '还没有互动消息',
}

/** The inbox. In "social" mode, it lists only social interactions. */
export function Notifications() {
  const t = useT()
  const { navigate } = useNavigation()
  const social = useParams('Notifications')?.mode === 'social'
  const lang = useI18n((i18n) => i18n.lang)
  const today = useToday()
  // The mode only sets the starting value; a later change of the param alone wouldn't switch the
  // box.
  const [box, setBox] = useState<Box>(social ? 'social' : 'all')
  const pages = useInboxPages(box, isChinese(lang) ? 'zh' : 'en')
  const unreadBy = useInbox((inbox) => inbox.unreadBy)

  // The total for 'all' leaves out social: with 2 tx, 1 security, 0 notice and 5 social unread, it
  // is 3.
  const counted = box === 'all' ? unreadBy.tx + unreadBy.security + unreadBy.notice : unreadBy[box]
  // Items already on hand count as known even while a refresh runs or after it failed, so the
  // button isn't disabled merely for that.
  const isKnown = pages.status === 'ready' || pages.items.length > 0
  // The store's count covers unread entries on pages that aren't loaded yet, and the loaded items
  // cover a count that lags behind.
  const someUnread = isKnown && (counted > 0 || pages.items.some((item) => !item.is_read))

  // The effect consists of its cleanup alone: leaving the screen refreshes the shared counts,
  // which may have changed through reading here.
  useEffect(() => () => void useInbox.getState().refresh(), [])

  const open = (item: InboxItem) => {
    pages.markRead(item)
    const target = inboxTarget(item)
    if (!target) return
    // inboxTarget returns either a link or a route, and only the link variant has the key 'link',
    // which lets TypeScript tell them apart.
    if ('link' in target) openSmartLink(target.link)
    else openTarget(target)
  }

  return (
    <Screen
      title={t(social ? '互动' : '消息中心')}
      right={
        <HeaderAction
          label={t('全部已读')}
          disabled={!someUnread}
          onPress={() => pages.markAllRead(box)}
        />
      }
    >
      {!social && (
        <View style={styles.tabs}>
          <Segments
            value={box}
            onChange={setBox}
            options={boxes.map((tab) => ({
              key: tab.box,
              label: t(...tab.label),
              dot:
                (tab.box === 'tx' && unreadBy.tx > 0 && color.primary) ||
                (tab.box === 'security' && unreadBy.security > 0 && color.red) ||
                undefined,
            }))}
          />
        </View>
      )}
      {pages.status === 'loading' ? (
        <Spinner />
      ) : (
        <SectionList
          sections={groupByDay(pages.items, today)}
          keyExtractor={(item) => String(item.id)}
          renderItem={({ item }) => <InboxRow item={item} onPress={() => open(item)} />}
          renderSectionHeader={({ section }) => <Text style={styles.day}>{t(section.title)}</Text>}
          stickySectionHeadersEnabled={false}
          onEndReachedThreshold={0.4}
          onEndReached={() => {
            // After a failure, the user has to tap to retry.
            if (pages.status !== 'moreFailed') void pages.loadMore()
          }}
          refreshControl={
            <RefreshControl
              refreshing={pages.status === 'refreshing'}
              onRefresh={() => void pages.refresh()}
            />
          }
          ListFooterComponent={<ListFooter pages={pages} />}
          ListEmptyComponent={
            pages.status === 'failed' ? (
              <ErrorState onRetry={() => void pages.refresh()} />
            ) : (
              <EmptyState
                icon={social ? 'comment' : 'bell'}
                text={t(EMPTY_TEXTS[box])}
                action={social ? t('发动态') : undefined}
                onPress={() => navigate('Compose')}
              />
            )
          }
        />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  tabs: { paddingHorizontal: 16, paddingBottom: 8 },
  day: {
    paddingHorizontal: 16,
    paddingTop: 16,
    paddingBottom: 6,
    fontSize: 12,
    color: color.muted,
  },
})
