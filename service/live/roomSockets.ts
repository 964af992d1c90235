import { z } from 'zod'
import type { Service } from '../context'
import { id } from '../fields'
import { acceptDevices, type Device } from '../sockets'

const sent = z.discriminatedUnion('type', [
  z.object({ type: z.literal('join_room'), roomId: id }),
  z.object({ type: z.literal('leave_room') }),
])

/** An event for the members of a room. */
export type Frame = { type: string; [field: string]: unknown }

type Doors = {
  /** Returns the event to send to a user who can't join a room. */
  refusal(roomId: number, userId: number): Frame | null
  /** Called after a device has joined a room. */
  entered(roomId: number, userId: number): void
}

export type RoomSockets = ReturnType<typeof roomSockets>

/** The sockets of all members. */
export function roomSockets(service: Service, access: Doors) {
  /** The room of each device. */
  const rooms = new WeakMap<Device, number>()

  const connected = acceptDevices(service, '/api/live/ws', sent, (device, frame) => {
    if (frame.type === 'leave_room') return rooms.delete(device)
    const { roomId } = frame
    const refusal = access.refusal(roomId, device.userId)
    if (refusal) return device.send(JSON.stringify(refusal))
    rooms.set(device, roomId)
    return access.entered(roomId, device.userId)
  })

  /** Returns the devices in a room, or only those of one user. */
  const inRoom = (roomId: number, userId?: number) =>
    [...connected].filter(
      (device) =>
        rooms.get(device) === roomId && (userId === undefined || device.userId === userId),
    )

  return {
    /** Sends an event to all members, or only to one. */
    push(roomId: number, frame: Frame, onlyTo?: number) {
      const text = JSON.stringify(frame)
      for (const device of inRoom(roomId, onlyTo)) device.send(text)
    },
    /** Returns whether a user is connected to the room. */
    hears: (roomId: number, userId: number) =>
      inRoom(roomId, userId).some((device) => device.isSignedIn()),
    /** Stops sending events to all members, or only to one. */
    release(roomId: number, userId?: number) {
      for (const device of inRoom(roomId, userId)) rooms.delete(device)
    },
  }
}
