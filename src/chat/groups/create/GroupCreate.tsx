import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import type { JoinMode } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { KeyboardSpace } from '../../../platform/KeyboardSpace'
import { HeaderAction, SubHeader } from '../../../ui/headers'
import { Icon } from '../../../ui/Icon'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { type Palette, S, useTheme, useThemedStyles } from '../../../ui/theme'
import { TokenPickSheet } from '../../compose/TokenPickSheet'
import { TEXT_LIMITS } from '../../store/groupRecords'
import { GroupPicture } from '../GroupPicture'
import { groupTokenOf } from '../groupTokenOf'
import { InfoCard, SwitchRow } from '../info/InfoRow'
import { toggled } from '../toggled'
import { JoinModeRows } from './JoinModeRows'
import { PeopleList } from './PeopleList'
import { useGroupForm } from './useGroupForm'

export function GroupCreate() {
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  const navigation = useStack()
  const { form, enter, isUploading, isCreating, changePicture, create } = useGroupForm(
    (convId, title) => navigation.replace('ChatRoom', { convId, title, type: 'group' }),
  )
  const [isPickingToken, setIsPickingToken] = useState(false)
  const { name, intro, avatarUrl, joinMode, discoverable, token, memberUserIds } = form
  const isGated = joinMode === 'token'
  const minimum = token?.min ? ` · ≥${token.min}` : ''

  function chooseMode(mode: JoinMode) {
    enter({ joinMode: mode })
    if (mode === 'token' && !token) setIsPickingToken(true)
  }

  return (
    <KeyboardSpace style={S.screen}>
      <SubHeader
        title={t('创建群聊')}
        right={
          <HeaderAction
            label={t('创建')}
            busy={isCreating}
            disabled={false}
            onPress={() => requireLogin() && void create()}
          />
        }
      />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
        <View style={styles.head}>
          <GroupPicture
            url={avatarUrl}
            size={64}
            icon="plus"
            isUploading={isUploading}
            onChange={changePicture}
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

        <View>
          <Text style={S.label}>{t('进群方式')}</Text>
          <JoinModeRows value={joinMode} onChange={chooseMode} />
        </View>

        <InfoCard>
          <SwitchRow
            label="公开到广场"
            hint="开启后群会出现在推荐和搜索中;关闭则仅凭群号或邀请链接加入"
            value={discoverable}
            onChange={(listed) => enter({ discoverable: listed })}
          />
          <Pressable role="button" onPress={() => setIsPickingToken(true)} style={styles.token}>
            <Text style={styles.tokenText}>
              {token ? `${t('群代币')}: $${token.symbol}${minimum}` : t('设置群代币(选填)')}
            </Text>
            <Icon name="chevron-right" size={16} color={color.faint} />
          </Pressable>
        </InfoCard>

        <PeopleList
          chosen={memberUserIds}
          onToggle={(userId) => enter({ memberUserIds: toggled(memberUserIds, userId) })}
        />
      </ScrollView>

      <TokenPickSheet
        visible={isPickingToken}
        withMin={isGated}
        title={isGated ? '设置群代币与门槛' : '设置群代币'}
        action="设为群代币"
        onClose={() => setIsPickingToken(false)}
        onPick={(picked) => enter({ token: groupTokenOf(picked) })}
      />
    </KeyboardSpace>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    form: { padding: 16, paddingBottom: 40, gap: 18 },
    head: { flexDirection: 'row', alignItems: 'center', gap: 18 },
    name: { flex: 1, width: undefined },
    intro: { minHeight: 84, textAlignVertical: 'top' },
    token: { minHeight: 50, flexDirection: 'row', alignItems: 'center', gap: 10 },
    tokenText: { flex: 1, fontSize: 15, color: color.text },
  })
