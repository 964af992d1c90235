/*
 * Shows a full-screen photo editor on top of the state that useEditing holds: the picture,
 * strokes, labels and crop box. Editor lays out the header, the stage and the tools, and Canvas
 * stacks the layers of the picture; both work on the same `editing` object, so a tool's change
 * shows up in the canvas. The stage reports its layout first, and a spinner stands in until the
 * canvas has a width. A crop box replaces the tools with cancel and apply until it is gone. The
 * result leaves through editing.finish, which is given onDone.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { ActivityIndicator, StatusBar, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { showMessage } from '../../ui/dialogs'
import { HeaderAction, WalletHeader } from '../../ui/headers'
import { leftToRight } from '../../ui/leftToRight'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, inRow } from '../../ui/theme'
import { CropOverlay } from './editor/CropOverlay'
import { DraggableText } from './editor/DraggableText'
import { DrawingLayer } from './editor/DrawingLayer'
import { LabelDialog } from './editor/LabelDialog'
import { Swatches } from './editor/Swatches'
import { type Editing, useEditing } from './editor/useEditing'
import type { Picture } from './pictures'

type Props = {
  /** A local picture. */
  uri: string
  onCancel: () => void
  /**
   * Handed on to editing.finish instead of being called here.
   */
  onDone: (picture: Picture) => void
}

/** Rotates, crops and draws on a photo, and adds text. The caller has to close it after either callback. */
export function ImageEditor({ uri, onCancel, onDone }: Props) {
  const editing = useEditing(uri)
  return (
    <Modal animationType="slide" onRequestClose={onCancel}>
      <Editor editing={editing} onCancel={onCancel} onDone={onDone} />
    </Modal>
  )
}

/**
 * Without the uri, because the editor shows editing.picture, which rotating and cropping can
 * replace.
 */
type EditorProps = Omit<Props, 'uri'> & { editing: Editing }

/**
 * Keeps the controls in step with the editing state: the colours are hidden during a crop, undo
 * appears only in drawing mode with at least one stroke, and the done button waits for a picture.
 */
function Editor({ editing, onCancel, onDone }: EditorProps) {
  const t = useT()
  // At least 12 is kept at both ends. At the top the status bar counts as well, as Android may
  // report no inset for it: an inset of 0 and a bar of 24 give 24.
  const insets = useSafeAreaInsets()
  // Only tells whether the text dialog is open; the label it makes goes to editing.addLabel.
  const [isWriting, setWriting] = useState(false)
  const { busy, box, drawing, strokes, color, setColor } = editing

  // On failure the editor stays open with a message, and the strokes and labels are still there
  // for another try.
  const finish = async () => {
    // The drawing may hide something private, so the picture must not be sent without it.
    if (!(await editing.finish(onDone))) void showMessage('图片处理失败,请重试')
  }

  return (
    <View style={[styles.screen, { paddingBottom: Math.max(insets.bottom, 12) }]}>
      <View style={{ paddingTop: Math.max(insets.top, StatusBar.currentHeight ?? 0, 12) }}>
        <WalletHeader
          title={t('编辑图片')}
          onBack={onCancel}
          backText={t('取消')}
          color="#fff"
          right={
            <HeaderAction
              label={t('完成', '发送')}
              busy={busy}
              disabled={!editing.picture}
              color="#0A84FF"
              onPress={() => void finish()}
            />
          }
        />
      </View>

      <View
        style={styles.stage}
        onLayout={({ nativeEvent }) => editing.setStage(nativeEvent.layout)}
      >
        {editing.canvas.width > 0 ? (
          <Canvas editing={editing} />
        ) : (
          <ActivityIndicator color="#fff" />
        )}
      </View>

      {!box && (
        <View style={styles.colors}>
          <Swatches color={color} onChoose={setColor} />
          {drawing && strokes.length > 0 && (
            <Touch hitSlop={8} onPress={editing.undoStroke}>
              <Text style={styles.action}>{t('撤销')}</Text>
            </Touch>
          )}
        </View>
      )}

      {box ? (
        <View style={styles.tools}>
          <Touch style={styles.choice} onPress={() => editing.setBox(null)}>
            <Text style={styles.action}>{t('取消')}</Text>
          </Touch>
          <Touch style={styles.choice} onPress={() => void editing.applyCrop()}>
            <Text style={[styles.action, styles.done]}>{t('应用裁剪')}</Text>
          </Touch>
        </View>
      ) : (
        <View style={styles.tools}>
          <Tool
            label={t('旋转')}
            glyph="↻"
            onPress={() => {
              // Drawing mode ends first, so that a touch on the turned picture doesn't leave a
              // stroke.
              editing.setDrawing(false)
              void editing.rotate()
            }}
          />
          <Tool label={t('裁剪')} glyph="⬚" onPress={editing.startCrop} />
          <Tool
            label={t('涂鸦')}
            glyph="✎"
            active={drawing}
            onPress={() => editing.setDrawing(!drawing)}
          />
          <Tool
            label={t('文字')}
            glyph="T"
            active={isWriting}
            onPress={() => {
              // Labels can't be moved in drawing mode, so it is left before a new one is added.
              editing.setDrawing(false)
              setWriting(true)
            }}
          />
        </View>
      )}

      {isWriting && (
        <LabelDialog
          color={color}
          onColor={setColor}
          onClose={() => setWriting(false)}
          onAdd={editing.addLabel}
        />
      )}
    </View>
  )
}

type ToolProps = { label: string; glyph: string; active?: boolean; onPress: () => void }

/**
 * The glyph is just a sign, so the label is also given to screen readers. An active tool turns
 * blue, both glyph and label.
 */
function Tool({ label, glyph, active, onPress }: ToolProps) {
  const ink = { color: active ? '#0A84FF' : '#fff' }
  return (
    <Touch aria-label={label} onPress={onPress} style={styles.tool}>
      <Text allowFontScaling={false} style={[styles.glyph, ink]}>
        {glyph}
      </Text>
      <OneLine style={[styles.label, ink]}>{label}</OneLine>
    </Touch>
  )
}

/**
 * The order of the children is the stacking order: picture, strokes, labels, crop box. The picture
 * is stretched to fill, so it keeps its proportions only while the canvas has the same ones.
 * `collapsable={false}` keeps a native view behind the canvasView ref, which Android could
 * otherwise optimise away.
 */
function Canvas({ editing }: { editing: Editing }) {
  // While `baking` is set, the crop overlay is taken out and the labels are disabled, which leaves
  // the picture, strokes and labels on the canvas. Labels also rest during drawing and cropping,
  // so that one gesture doesn't do two things.
  const { picture, canvas, baking, drawing, box, labels } = editing
  return (
    <View ref={editing.canvasView} collapsable={false} style={[leftToRight, styles.canvas, canvas]}>
      <Image source={picture?.uri} contentFit="fill" alt="" style={styles.picture} />
      <DrawingLayer
        strokes={editing.strokes}
        color={editing.color}
        drawing={drawing}
        onStroke={editing.addStroke}
      />
      {labels.map((label) => (
        <DraggableText
          key={label.id}
          label={label}
          enabled={!drawing && !box && !baking}
          canvas={canvas}
          onMove={(x, y) => editing.changeLabel(label.id, { x, y })}
          onResize={(size) => editing.changeLabel(label.id, { size })}
          onRemove={() => editing.removeLabel(label.id)}
        />
      ))}
      {box && !baking && <CropOverlay box={box} canvas={canvas} onChange={editing.setBox} />}
    </View>
  )
}

/**
 * The stage takes the height left by the other rows. Hiding the colours for a crop frees their 56,
 * and onLayout then reports the new size to setStage. The canvas cuts off what reaches over its
 * edge, such as a label dragged half outside.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#0B0D12', userSelect: 'none' },
  action: { color: '#fff', fontSize: 16 },
  done: { color: '#0A84FF', fontWeight: '700' },
  stage: { ...centred, flex: 1 },
  // Not mirrored in right-to-left languages, because the picture isn't either.
  canvas: { backgroundColor: '#000', overflow: 'hidden' },
  picture: StyleSheet.absoluteFill,
  colors: { ...inRow, justifyContent: 'space-between', height: 56, paddingHorizontal: 20 },
  tools: { flexDirection: 'row', justifyContent: 'space-around', paddingTop: 6, minHeight: 56 },
  tool: { flex: 1, alignItems: 'center', gap: 4 },
  glyph: { fontSize: 22, lineHeight: 28 },
  label: { fontSize: 12 },
  choice: { justifyContent: 'center', paddingHorizontal: 20 },
})
