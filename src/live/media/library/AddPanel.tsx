/*
 * Lets the user choose a kind of media and add it by link or by file. The kind picks the hint, the
 * size limit and the buttons. The work itself is done by the adding object from the caller, whose
 * progress locks the inputs here while something is being added. The text of the link also belongs
 * to the caller; only the chosen kind is kept in this panel.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MediaKind, PlayerConfig } from '../../../api/live'
import { fmtT, useT } from '../../../i18n/i18n'
import { Segments } from '../../../ui/segments'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { Touch } from '../../../ui/Touch'
import { color, inRow } from '../../../ui/theme'
import { type LiveGlyphName, PGlyph } from '../../ui/LiveGlyph'
import { KIND_LABELS } from './LibraryList'
import type { useAdding } from './useAdding'

/**
 * Translation keys with placeholders. Translation comes first and the numbers are filled in
 * afterwards, so a translated text has to keep {mb} and {pages}.
 */
const HINTS: Record<MediaKind, string> = {
  audio: '支持 mp3 / m4a / aac / wav,单个不超过 {mb}MB',
  video: '支持 mp4 / mov,单个不超过 {mb}MB,码率建议 2Mbps 以内',
  pdf: '支持 PDF,单个不超过 {mb}MB,{pages} 页以内',
}

/** Used if the service sends no limits. */
const LIMITS = { audioMB: 50, videoMB: 300, pdfMB: 50, pdfPages: 150 }

type Props = {
  from: 'link' | 'upload'
  config: PlayerConfig
  adding: ReturnType<typeof useAdding>
  /**
   * Held by the caller, so the typed address doesn't depend on this panel staying mounted.
   */
  link: string
  setLink: (link: string) => void
}

/** Adds media from a web address or from this device. */
export function AddPanel({ from, config, adding, link, setLink }: Props) {
  const t = useT()
  const [kind, setKind] = useState<MediaKind>('audio')
  // Any progress value counts as busy, whichever way the item is being added. It disables the
  // buttons and the link field and blocks a change of kind.
  const isBusy = !!adding.progress
  // Merged key by key: a service that sends only { audioMB: 20 } changes the audio limit to 20,
  // and the other three keep their defaults. If no limits are sent, the spread adds nothing.
  const limits = { ...LIMITS, ...config.limits }
  // Audio is offered in every case; video and documents only if the config turns them on. The
  // literal types kept by as const let each kind index the config and, with 'MB' added, the
  // limits: 'pdf' reads limits.pdfMB.
  const kinds = (['audio', 'video', 'pdf'] as const).filter(
    (kind) => kind === 'audio' || config[kind],
  )

  // Empties the field only after success, so a refused address stays there to be corrected. The
  // link is passed on as typed; trimming is used only to disable the button for blank input.
  const addLink = async () => {
    if (await adding.addLink(kind, link)) setLink('')
  }

  return (
    <View style={{ gap: 12 }}>
      <Segments
        value={kind}
        options={kinds.map((key) => ({ key, label: t(KIND_LABELS[key]) }))}
        onChange={(next) => !isBusy && setKind(next)}
      />
      <Text style={styles.hint}>
        {fmtT(t(HINTS[kind]), { mb: limits[`${kind}MB`], pages: limits.pdfPages })}
      </Text>
      {from === 'link' ? (
        <>
          <TextInput
            value={link}
            onChangeText={setLink}
            editable={!isBusy}
            placeholder="https://"
            placeholderTextColor={color.muted}
            keyboardType="url"
            verbatim
            style={styles.field}
          />
          <AddButton
            glyph="link"
            label={t('添加')}
            disabled={isBusy || !link.trim()}
            onPress={() => void addLink()}
          />
        </>
      ) : (
        <>
          {kind === 'video' && (
            <AddButton
              glyph="video"
              label={t('从相册选择')}
              disabled={isBusy}
              onPress={() => void adding.addFromPhotos(config.limits)}
            />
          )}
          <AddButton
            glyph="upload"
            label={t(kind === 'video' ? '从文件选择' : '选择文件')}
            disabled={isBusy}
            onPress={() => void adding.addFile(kind)}
          />
        </>
      )}
    </View>
  )
}

/**
 * Requires disabled, so each use has to decide what happens while something is being added.
 */
type ButtonProps = { glyph: LiveGlyphName; label: string; disabled: boolean; onPress: () => void }

/**
 * Disabled both blocks the press and fades the button, and the press handler itself needs no
 * check.
 */
function AddButton({ glyph, label, disabled, onPress }: ButtonProps) {
  return (
    <Touch
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, disabled && { opacity: 0.5 }]}
    >
      <PGlyph name={glyph} size={18} color={color.onPrimary} />
      <Text style={styles.label}>{label}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  hint: { fontSize: 12, lineHeight: 17, color: color.muted },
  field: {
    height: 46,
    paddingHorizontal: 14,
    borderRadius: 12,
    fontSize: 15,
    color: color.text,
    backgroundColor: color.surface2,
  },
  button: {
    ...inRow,
    justifyContent: 'center',
    gap: 8,
    height: 46,
    borderRadius: 12,
    backgroundColor: color.primaryH,
  },
  label: { fontSize: 15, fontWeight: '700', color: color.onPrimary },
})
