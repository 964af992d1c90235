/*
 * Holds the limits and settings for shared media and screens, and checks files against them by
 * size and by content.
 */
import type { MediaKind, PlayerConfig, ScreenConfig } from '../../src/api/live'
import { fileKind } from '../uploads/fileKind'

const MB = 1024 * 1024

const limits = { audioMB: 30, videoMB: 100, pdfMB: 30, pdfPages: 150, videoMaxKbps: 2000 }

export const playerConfig: PlayerConfig & { limits: typeof limits } = {
  enabled: true,
  video: true,
  pdf: true,
  url: true,
  upload: true,
  limits,
}

export const screenConfig = {
  enabled: true,
  guest: true,
  beatSec: 20,
  maxMinutes: 120,
  video: { width: 720, height: 1280, fps: 15, kbps: 1200 },
  low: { width: 360, height: 640, fps: 8, kbps: 300 },
} satisfies ScreenConfig

/**
 * The kind selects the limit by name: "pdf" reads pdfMB, so 30 * 1,048,576 gives 31,457,280 bytes.
 */
export const mostBytes = (kind: MediaKind) => limits[`${kind}MB`] * MB

/** Returns whether a file has the expected type. Audio often has a video container. */
export function isOfKind(kind: MediaKind, bytes: Buffer): boolean {
  if (kind === 'pdf') return bytes.subarray(0, 1024).includes('%PDF-')
  const type = fileKind(bytes) ?? ''
  // The exception works one way: audio may be in a video container, but an audio file is refused
  // as video.
  return type.startsWith('video/') || (kind === 'audio' && type.startsWith('audio/'))
}
