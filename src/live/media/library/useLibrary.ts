/*
 * Loads the media list whenever the view is opened and holds it unfiltered. The filter for the
 * room runs on each render, so a changed config takes effect without a new request.
 */
import { useEffect, useState } from 'react'
import { Live, type MediaItem, type PlayerConfig } from '../../../api/live'

type Library = { status: 'loading' | 'shown'; items: MediaItem[] }

/**
 * Audio needs no setting; the other kinds need their own flag in the config, so without a config
 * only audio is left.
 */
const isOffered = ({ kind, status }: MediaItem, config: PlayerConfig | null) =>
  status === 'ready' && (kind === 'audio' || !!config?.[kind])

/** The part of the user's library that this room can play. Reloads whenever it is opened. */
export function useLibrary(isOpen: boolean, config: PlayerConfig | null) {
  const [{ items, status }, setLibrary] = useState<Library>({ status: 'loading', items: [] })

  async function reload() {
    setLibrary((before) => ({ ...before, status: 'loading' }))
    const response = await Live.mediaList().catch(() => null) // keeps the known items
    setLibrary((before) => ({ status: 'shown', items: response?.items ?? before.items }))
  }

  useEffect(() => {
    if (isOpen) void reload()
  }, [isOpen])

  // The item leaves the list only after the service has deleted it; a failure goes to the caller.
  async function remove({ id }: MediaItem) {
    await Live.mediaDelete(id)
    setLibrary((before) => ({ ...before, items: before.items.filter((item) => item.id !== id) }))
  }

  return { status, reload, remove, items: items.filter((item) => isOffered(item, config)) }
}
