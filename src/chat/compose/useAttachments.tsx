/*
 * Builds the entries of the attachment panel for one room, together with the sheets behind them.
 * Some entries start their work at once, others set a state that opens a sheet or, for a photo,
 * the editor. The caller has to render `sheets` as well as `entries`, because a photo is only sent
 * once the editor reports it as done.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { RedpacketComposeSheet } from '../../redpacket/packets/RedpacketComposeSheet'
import { canSendPackets, useRp } from '../../redpacket/packets/useRp'
import { showMessage } from '../../ui/dialogs'
import type { IconName } from '../../ui/Icon'
import { useChat } from '../store/useChat'
import type { Attachment } from './AttachmentPanel'
import { pickFile, pickPhoto, pickVideo, sendPhoto, takePhoto } from './attachments'
import { explainRefusal } from './explainRefusal'
import { ImageEditor } from './ImageEditor'
import type { RoomFacts } from './roomFacts'
import { TokenPickSheet } from './TokenPickSheet'

const media = (label: string, icon: IconName, pick: () => Promise<unknown>, failure: string) => ({
  label,
  icon,
  // For photos this covers picking alone, as sending starts later, from the editor.
  onPress: () => void pick().catch(() => void showMessage('发送失败', failure)),
})

/** The entries of the attachment panel, and the sheets they open. */
export function useAttachments(room: RoomFacts) {
  const { convId, group, myId, myRole, peer } = room
  const navigation = useNavigation()
  const config = useRp((state) => state.config)
  // The editor is open as long as this is set.
  const [photo, setPhoto] = useState<string>()
  // One value for both sheets, so they can't be open together.
  const [sheet, setSheet] = useState<'token' | 'redpacket' | null>(null)
  const close = () => setSheet(null)
  // Every role other than 'member' counts.
  const isAdmin = group && myRole !== 'member'

  function openLive() {
    // Read at the moment of the press, so the panel needs no subscription to the live rooms.
    const lives = useChat.getState().groupLives[convId]
    // The id is converted because `===` would never match '12' with 12.
    const ownRoom = lives?.find(({ hostUserId }) => Number(hostUserId) === myId)
    if (ownRoom) navigation.navigate('LiveRoom', { code: ownRoom.code })
    else navigation.navigate('CreateRoom', { groupId: convId })
  }

  // An entry whose condition fails is `false` here and is filtered out on return.
  const entries: (Attachment | false)[] = [
    media('照片', 'photo', () => pickPhoto().then(setPhoto), '图片处理失败,请重试'),
    media('拍照', 'camera', () => takePhoto().then(setPhoto), '拍照失败,请重试'),
    media('视频', 'video', () => pickVideo(convId), '视频处理失败,请重试'),
    media('文件', 'file', () => pickFile(convId), '文件处理失败,请重试'),
    { label: '代币行情', icon: 'coin', onPress: () => setSheet('token') },
    canSendPackets(config, group ? 'group' : 'dm') && {
      label: '红包',
      icon: 'packet',
      onPress: () => setSheet('redpacket'),
    },
    isAdmin && { label: '直播', icon: 'live', onPress: openLive },
  ]

  // The two sheets stay mounted and are switched by `visible`, while the editor is mounted anew
  // after it has closed.
  const sheets = (
    <>
      <RedpacketComposeSheet
        visible={sheet === 'redpacket'}
        onClose={close}
        ctx={{
          scene: group ? 'group' : 'dm',
          sceneId: convId,
          selfUserId: myId || null,
          ...(group
            ? { groupAdminConvId: isAdmin ? convId : null, maxCount: room.memberCount }
            : { dmTargetId: peer?.userId ?? null }),
        }}
      />
      <TokenPickSheet
        visible={sheet === 'token'}
        onClose={close}
        title="分享代币行情"
        action="发送行情卡片"
        note="卡片只显示当前价格,不会转出任何资产。"
        onPick={({ chain, contract, symbol, name, logo }) =>
          void useChat
            .getState()
            .sendToken(convId, { chain, contract, symbol, name, logo })
            .then((sent) => explainRefusal(room, sent))
        }
      />
      {photo && (
        <ImageEditor
          uri={photo}
          onCancel={() => setPhoto(undefined)}
          onDone={(edited) => {
            // Closes the editor without waiting for the photo to be sent.
            setPhoto(undefined)
            void sendPhoto(convId, edited)
          }}
        />
      )}
    </>
  )

  return { entries: entries.filter((entry) => entry !== false), sheets }
}
