import { useSession } from '../../account/session'
import { ApiError } from '../../api/ApiError'
import { Im, type NewMessage } from '../../api/im'
import { DAY } from '../../platform/durations'
import { humanError } from '../../ui/humanError'
import type { ChatActions, Sent } from './chatState'
import { addMessages, bump, changeMessages, setMessages } from './conversationEdits'
import { newClientId } from './newClientId'
import {
  type ChatMessage,
  type ContactBody,
  type GroupBody,
  isMedia,
  type LiveBody,
  type MediaType,
  mapMsg,
  readBody,
} from './records'
import { scheduleRetry } from './retry'
import { InvalidMessageError, sendQueues } from './sendQueues'
import type { SessionScope } from './sessionScope'
import { storedBody } from './uploadMedia'

/** The recipient accepts messages only from friends. */
const FRIENDS_ONLY = 40314
const REFUSED: unknown[] = [40301, 40308, 40311, 40312, FRIENDS_ONLY]
/** The message itself is invalid, so an automatic retry would fail again. */
const FINAL: unknown[] = [400, 404, 409, 413]

/** How long later messages wait for an upload. They don't wait for videos and files. */
const UPLOAD_WAIT_MS: Partial<Record<ChatMessage['type'], number>> = { image: 3000, voice: 3000 }

/** Resolves to true if the work succeeds in time. */
const succeedsWithin = (ms: number, work: Promise<unknown>): Promise<boolean> =>
  Promise.race([
    work.then(
      () => true,
      () => false,
    ),
    new Promise<false>((resolve) => setTimeout(resolve, ms, false)),
  ])

type Copy = Pick<ChatMessage, 'convId' | 'type' | 'clientMsgId'> &
  Partial<Pick<ChatMessage, 'replyTo' | 'mentions'>> & { body: string }

export function sends({ set, get, isOver }: SessionScope) {
  const enqueue = sendQueues()
  const myId = () => get().myId ?? useSession.getState().user?.id ?? 0
  const newId = () => newClientId(myId())
  /** By client id: cancels a message that is being sent. */
  const cancellations = new Map<string, () => void>()

  /** Shows a message before the service has it. */
  function show(copy: Copy, createdAt = new Date().toISOString()) {
    const shown: ChatMessage = {
      replyTo: null,
      ...copy,
      senderId: myId(),
      createdAt,
      moderated: false,
      pending: true,
    }
    set(addMessages(copy.convId, [shown]))
  }

  const remove = (convId: number, clientMsgId: string) =>
    set(
      setMessages(convId, (messages) =>
        messages.filter((each) => each.clientMsgId !== clientMsgId),
      ),
    )

  /**
   * Sends a message that is already shown, after all earlier ones except slow uploads. A refused new
   * text disappears, and the caller says why. Every other failed message stays in the chat; one with
   * a reason waits for a tap.
   */
  async function deliver(copy: Copy, isRepeated = false): Promise<Sent> {
    const { convId, type, clientMsgId } = copy
    const isCopy = (message: ChatMessage) => message.clientMsgId === clientMsgId
    let { body } = copy
    /** A file that the service has refused twice is not uploaded again. */
    const store = (media: MediaType) =>
      storedBody(media, copy.body).catch((error) => {
        throw isRepeated && error instanceof ApiError
          ? new InvalidMessageError(humanError(error))
          : error
      })
    let isDeleted = false
    const deletion = new Promise<never>((_, reject) => {
      cancellations.set(clientMsgId, () => {
        isDeleted = true
        reject(new InvalidMessageError())
      })
    })
    const stored = Promise.race([isMedia(type) ? store(type) : body, deletion])
    const isStoredSoon = succeedsWithin(UPLOAD_WAIT_MS[type] ?? 0, stored)

    function fail(failReason?: string): Sent {
      const arrived = get().msgs[convId]?.some((each) => isCopy(each) && each.seq !== undefined)
      const failure = arrived ? {} : { body, failed: true, ...(failReason && { failReason }) }
      if (!failReason) scheduleRetry()
      set(changeMessages(convId, isCopy, { pending: false, ...failure }))
      return arrived ? 'sent' : 'failed'
    }
    try {
      const postStored = async () => {
        if (isDeleted) return deletion
        body = await stored
        return post({ ...copy, body })
      }
      const early = await enqueue(convId, async () => ((await isStoredSoon) ? postStored() : null))
      if (!early) body = await stored
      const sent = early ?? (await enqueue<ChatMessage>(convId, postStored))
      if (isDeleted) {
        if (sent.id) void get().recall(convId, sent.id)
        return 'failed'
      }
      if (sent.seq !== undefined && sent.seq <= (get().goneUpTo[convId] ?? 0)) {
        remove(convId, clientMsgId)
        return 'sent'
      }
      set(addMessages(convId, [{ ...sent, pending: false, acceptedAt: Date.now() }]))
      set(bump(sent))
      return 'sent'
    } catch (error) {
      if (!(error instanceof ApiError)) {
        return fail(error instanceof InvalidMessageError ? humanError(error) : undefined)
      }
      // The message had arrived, was read and has disappeared since.
      if (error.status === 410) {
        remove(convId, clientMsgId)
        return 'sent'
      }
      if (!REFUSED.includes(Number(error.code))) {
        return fail(FINAL.includes(error.status) ? humanError(error) : undefined)
      }
      const refused = error.message || '无法发送'
      if (isMedia(type) || isRepeated) fail(refused)
      else remove(convId, clientMsgId)
      return { refused, friendsOnly: Number(error.code) === FRIENDS_ONLY }
    } finally {
      cancellations.delete(clientMsgId)
    }
  }

  async function post({ replyTo, ...message }: Copy): Promise<ChatMessage> {
    // Another account may have signed in.
    if (isOver()) throw new Error('Could not send the message: signed out')
    const sent: NewMessage = { ...message, ...(replyTo && { replyToSeq: replyTo.seq }) }
    const response = await Im.send(sent)
    if (!response?.message) throw new Error('Could not send the message: the response has none')
    return mapMsg(response.message)
  }

  /** Sends a new message, after those that failed before it. */
  function sendNew(copy: Copy): Promise<Sent> {
    resendFailed(copy.convId)
    show(copy)
    return deliver(copy)
  }

  const sendRecord = (convId: number, type: ChatMessage['type'], record: object) =>
    sendNew({ convId, type, body: JSON.stringify(record), clientMsgId: newId() })

  /**
   * Resends messages that found no connection before anything newer, with the client ids that the
   * service may know already. A message with a reason to fail waits for a tap, as `tappedId`.
   */
  function resendFailed(convId: number, tappedId?: string): Map<string, Promise<Sent>> {
    // After a day the message may no longer be true or wanted, so the user decides.
    const oldest = Date.now() - DAY
    const isTooOld = ({ failed, failReason, createdAt }: ChatMessage) =>
      Boolean(failed) && !failReason && Date.parse(createdAt) < oldest
    set(changeMessages(convId, isTooOld, { failReason: '已经超过一天没有发出,要现在发送吗?' }))
    const unsent = (get().msgs[convId] ?? []).filter(
      ({ failed, failReason, clientMsgId }) => failed && (!failReason || clientMsgId === tappedId),
    )
    return new Map(
      unsent.map(({ type, body, clientMsgId, replyTo, mentions, createdAt }) => {
        const copy = { convId, type, body: body ?? '', clientMsgId, replyTo, mentions }
        remove(convId, clientMsgId)
        show(copy, clientMsgId === tappedId ? undefined : createdAt)
        return [clientMsgId, deliver(copy, true)]
      }),
    )
  }

  return {
    async send(convId, typed, quoted, clientMsgId = newId(), mentioned) {
      const text = typed.trim()
      if (!text) return 'failed'
      const others = mentioned?.map(Number).filter((id) => id !== 0 && id !== get().myId)
      return sendNew({
        convId,
        type: 'text',
        body: text,
        clientMsgId,
        replyTo: quoted ?? null,
        ...(mentioned?.length && { mentions: [...new Set(others)] }),
      })
    },

    sendToken: (convId, { chain, contract, symbol, name, logo }) =>
      sendRecord(convId, 'token', { chain, contract, symbol, name, logo }),
    sendContact: (convId, { userId, handle = null, displayName = null, avatarUrl = null }) =>
      sendRecord(convId, 'contact', {
        userId,
        handle,
        displayName,
        avatarUrl,
      } satisfies ContactBody),
    sendImage: (convId, url, w, h) => sendRecord(convId, 'image', { url, w, h }),
    sendVoice: (convId, url, durationMs) =>
      sendRecord(convId, 'voice', { url, dur: Math.round(durationMs / 1000) }),
    sendVideo: (convId, url, { dur, w, h, thumb }) =>
      sendRecord(convId, 'video', { url, dur, w, h, thumb }),
    sendFile: (convId, url, { name, size, mime }) =>
      sendRecord(convId, 'file', { url, name, size, mime }),

    /** The card appears only after the service has filled in its content. */
    async sendCard(convId, type, target) {
      resendFailed(convId)
      const card = { convId, type, body: JSON.stringify(target), clientMsgId: newId() }
      const send = () => enqueue(convId, () => post(card))
      try {
        // A failed card can't be retried later. The service ignores a duplicate of the same id.
        const sent = await send().catch((error) => {
          if (error instanceof ApiError && error.status < 500) throw error
          return send()
        })
        set(addMessages(convId, [sent]))
        set(bump(sent))
        return { ok: true }
      } catch (error) {
        return { ok: false, message: error instanceof Error ? error.message : '' }
      }
    },

    async forwardMessage(convId, message) {
      const { type, body } = message
      if (type === 'text') return get().send(convId, body ?? '')
      // Cards of other people may lack any field.
      const record = readBody(message) as Partial<ContactBody & LiveBody & GroupBody> | null
      if (type === 'live' || type === 'group') {
        const target = type === 'live' ? record?.code : Number(record?.convId)
        if (!target) return 'failed'
        const card = typeof target === 'string' ? { code: target } : { convId: target }
        return (await get().sendCard(convId, type, card)).ok ? 'sent' : 'failed'
      }
      const isComplete = isMedia(type) || type === 'token' || (type === 'contact' && record?.userId)
      return record && isComplete ? sendRecord(convId, type, record) : 'failed'
    },

    async retry(convId, clientMsgId) {
      // After a second tap the message is already being sent.
      return resendFailed(convId, clientMsgId).get(clientMsgId) ?? 'sent'
    },

    discard(convId, clientMsgId) {
      const copy = get().msgs[convId]?.find((each) => each.clientMsgId === clientMsgId)
      // The message has arrived meanwhile.
      if (copy?.id) return void get().recall(convId, copy.id)
      cancellations.get(clientMsgId)?.()
      remove(convId, clientMsgId)
    },

    resend() {
      for (const convId of Object.keys(get().msgs)) resendFailed(Number(convId))
    },
  } satisfies Partial<ChatActions>
}

/** True for messages that are being sent, wait for a connection or were refused. */
export const isUnsent = ({ seq, pending, failed }: ChatMessage) =>
  seq === undefined && Boolean(pending || failed)
