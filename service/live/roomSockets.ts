import { z } from 'zod'
import type { Service } from '../context'
import { id } from '../fields'
import { type Device, devices } from '../sockets'

const sent = z.discriminatedUnion('type', [
  z.object({ type: z.literal('join_room'), roomId: id }),
  z.object({ type: z.literal('leave_room') }),
])

/** What everybody in a room is told. */
export type Frame = { type: string; [field: string]: unknown }

type Doors = {
  /** Why somebody may not hear a room, as the frame that tells them. */
  refusal(roomId: number, userId: number): Frame | null
  /** Somebody's device hears the room from now on. */
  entered(roomId: number, userId: number): void
}

export type RoomSockets = ReturnType<typeof roomSockets>

/** The sockets of everybody who is in a room. */
export function roomSockets(service: Service, doors: Doors) {
  /** The room that a device hears. */
  const rooms = new WeakMap<Device, number>()

  const connected = devices(service, '/api/live/ws', sent, (device, frame) => {
    if (frame.type === 'leave_room') return rooms.delete(device)
    const { roomId } = frame
    const refusal = doors.refusal(roomId, device.userId)
    if (refusal) return device.tell(JSON.stringify(refusal))
    rooms.set(device, roomId)
    return doors.entered(roomId, device.userId)
  })

  /** The devices that hear a room, or only those of one user. */
  const inRoom = (roomId: number, userId?: number) =>
    [...connected].filter(
      (device) =>
        rooms.get(device) === roomId && (userId === undefined || device.userId === userId),
    )

  return {
    /** Tells everybody in a room, or only one of them. */
    push(roomId: number, frame: Frame, onlyTo?: number) {
      const text = JSON.stringify(frame)
      for (const device of inRoom(roomId, onlyTo)) device.tell(text)
    },
    /** Whether a device of somebody hears the room. */
    hears: (roomId: number, userId: number) =>
      inRoom(roomId, userId).some((device) => device.isSignedIn()),
    /** Nobody, or one user no longer, hears the room. */
    release(roomId: number, userId?: number) {
      for (const device of inRoom(roomId, userId)) rooms.delete(device)
    },
  }
}
