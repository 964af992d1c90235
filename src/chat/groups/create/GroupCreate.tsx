/*
 * Collects the details of a new group in one `form` object and sends them to the service in one
 * request. The fields, the join mode rows and the token sheet write through `enter`, and
 * `PeopleList` wraps them as its scrolling header. Pressing the header action first passes
 * `requireLogin`, then runs `create` through `useBusy`. `create` checks the token rule, makes the
 * group, reloads the conversations and then replaces this screen with the chat room. The action
 * isn't disabled for an incomplete form; `create` explains in a message what is missing.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import { type GroupToken, Im, type JoinMode } from '../../../api/im'
import { requestId } from '../../../api/transport'
import { fmtT, useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { showMessage } from '../../../ui/dialogs'
import { HeaderAction, Screen } from '../../../ui/headers'
import { Row, Rows, SwitchRow } from '../../../ui/rows'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { inRow, S } from '../../../ui/theme'
import { toast } from '../../../ui/toast'
import { useBusy } from '../../../ui/useBusy'
import { TokenPickSheet } from '../../compose/TokenPickSheet'
import { toggled } from '../../people/people'
import { TEXT_LIMITS } from '../../store/groupRecords'
import { useChat } from '../../store/useChat'
import { GroupPicture } from '../GroupPicture'
import { groupTokenOf } from '../groupTokenOf'
import { INVITED } from '../info/inviteResult'
import { JoinModeRows } from './JoinModeRows'
import { PeopleList } from './PeopleList'

type Form = {
  name: string
  intro: string
  avatarUrl?: string
  joinMode: JoinMode
  discoverable: boolean
  token: GroupToken | null
  /** In the order in which they were chosen. */
  memberUserIds: number[]
}

const EMPTY: Form = {
  name: '',
  intro: '',
  joinMode: 'public',
  discoverable: false,
  token: null,
  memberUserIds: [],
}

/** The form keeps its content until the group is created. */
export function GroupCreate() {
  const t = useT()
  const navigation = useStack()
  const [form, setForm] = useState(EMPTY)
  // Merges into the latest form rather than the one of a past render, so a picture URL that
  // arrives late doesn't undo text typed in the meantime.
  const enter = (part: Partial<Form>) => setForm((current) => ({ ...current, ...part }))
  // The same id prevents a duplicate if the response was lost.
  const [clientId] = useState(requestId)
  const { busy, run } = useBusy()
  const [isPickingToken, setIsPickingToken] = useState(false)
  // `name` and `intro` are split off because `create` trims them first. The fields in `rest` go
  // into the request as they are, so a field added to `Form` is sent too unless it is taken out
  // here.
  const { name, intro, ...rest } = form
  const { avatarUrl, joinMode, discoverable, token, memberUserIds } = rest
  const isGated = joinMode === 'token'
  // With a minimum of 5 and the symbol ABC, the token row ends in `$ABC · ≥5`. Without a minimum
  // it ends after the symbol.
  const minimum = token?.min ? ` · ≥${token.min}` : ''

  function chooseMode(mode: JoinMode) {
    // Leaving the token mode changes the mode alone. A token that was picked stays in the form, is
    // still sent, and is there again when the user switches back.
    enter({ joinMode: mode })
    // The sheet opens by itself when there is no token yet. Closing it without a pick leaves the
    // mode at `token`, and so does a token that was picked earlier without a minimum; `create`
    // then refuses until both are set.
    if (mode === 'token' && !token) setIsPickingToken(true)
  }

  async function create() {
    // Must come before the request. In token mode a missing token and a missing minimum are
    // treated alike.
    if (isGated && !token?.min)
      return void showMessage('请先设置群代币', '持币加入需要设置代币与最低持仓')
    // A name of spaces counts as empty and gives the translated default. The chat room below gets
    // this same title, so both agree.
    const title = name.trim() || t('群聊')
    const { convId, invited: n } = await Im.createConversation({
      type: 'group',
      clientId,
      title,
      intro: intro.trim() || undefined,
      ...rest,
    })
    await useChat.getState().loadConversations()
    // Replaces the form instead of covering it, so Back from the new room doesn't lead to a form
    // that has already been sent.
    if (convId) navigation.replace('ChatRoom', { convId: Number(convId), title, type: 'group' })
    // Shown when the answer reports a count of invited people above zero, after the navigation has
    // been requested.
    if (n) toast(fmtT(t(INVITED), { n }), 4000)
  }

  return (
    <Screen
      title={t('创建群聊')}
      right={
        <HeaderAction
          label={t('创建')}
          busy={busy}
          disabled={false}
          onPress={() => requireLogin() && void run(create, '创建失败', '群聊创建失败')}
        />
      }
    >
      <PeopleList
        chosen={memberUserIds}
        onToggle={(userId) => enter({ memberUserIds: toggled(memberUserIds, userId) })}
      >
        <View style={styles.fields}>
          <View style={styles.head}>
            <GroupPicture
              url={avatarUrl}
              size={64}
              icon="plus"
              onChange={(url) => enter({ avatarUrl: url })}
            />
            <TextInput
              value={name}
              onChangeText={(typed) => enter({ name: typed })}
              maxLength={TEXT_LIMITS.title}
              placeholder={t('群名称')}
              aria-label={t('群名称')}
              style={[S.input, styles.name]}
            />
          </View>

          <View>
            <Text style={S.label}>{t('群简介')}</Text>
            <TextInput
              multiline
              value={intro}
              onChangeText={(typed) => enter({ intro: typed })}
              maxLength={TEXT_LIMITS.intro}
              placeholder={t('介绍一下这个群…')}
              aria-label={t('群简介')}
              style={[S.input, styles.intro]}
            />
          </View>
        </View>

        <View style={{ marginBottom: 12 }}>
          <Text style={styles.label}>{t('进群方式')}</Text>
          <JoinModeRows value={joinMode} onChange={chooseMode} />
        </View>

        <Rows>
          <SwitchRow
            title={t('公开到广场')}
            note={t('开启后群会出现在推荐和搜索中;关闭则仅凭群号或邀请链接加入')}
            value={discoverable}
            onChange={(listed) => enter({ discoverable: listed })}
          />
          <Row
            title={token ? `${t('群代币')}: $${token.symbol}${minimum}` : t('设置群代币(选填)')}
            onPress={() => setIsPickingToken(true)}
          />
        </Rows>
      </PeopleList>

      <TokenPickSheet
        visible={isPickingToken}
        withMin={isGated}
        title={isGated ? '设置群代币与门槛' : '设置群代币'}
        action="设为群代币"
        onClose={() => setIsPickingToken(false)}
        onPick={(picked) => enter({ token: groupTokenOf(picked) })}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  fields: { ...S.fields, marginBottom: 12 },
  head: { ...inRow, gap: 18 },
  name: { flex: 1, width: undefined },
  intro: { minHeight: 84, textAlignVertical: 'top' },
  label: { ...S.label, marginTop: 8, marginStart: 4 },
})
