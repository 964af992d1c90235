/** Colours of red packets. */
export const RP = { red: '#D93A3F', faded: '#C98A8C', gold: '#F5C76A' }

export const modeText = (mode: string) => (mode === 'random' ? '拼手气' : '普通红包')

/** Returns whether nobody can claim from the packet any more. */
export const isOver = (status: string | undefined) =>
  ['finished', 'expired', 'ended', 'failed'].includes(status ?? '')

const RECEIVER = new Map<string | undefined, string>([
  ['active', '等待 {name} 领取'],
  ['finished', '{name} 领到了红包'],
])

/** Returns the text about the recipient for the sender of a packet in a direct chat. */
export const receiverText = (status?: string) => RECEIVER.get(status)

const SCENES = new Map<string | undefined, string>([
  ['group', '群聊'],
  ['dm', '私聊'],
  ['feed', '动态'],
  ['live', '直播'],
])

/** Returns the name of the place where a packet was sent, or an empty string for unknown places. */
export const sceneText = (scene?: string): string => SCENES.get(scene) ?? ''
