/**
 * Writes and reads the content of drawings in text documents, with the texts of their shapes and the pictures of the
 * document.
 */
import { CTransform2D } from '../../drawing/format/transform'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { hasFrame } from '../../drawing/objects/drawing-transform'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { DrawingContentLoader } from '../drawing/content-loader'
import { DrawingContentWriter } from '../drawing/content-writer'
import { mediaOf } from '../drawing/document-media'
import { DocyBodyReader } from './body-reader'
import { DocyBodyWriter } from './body-writer'
import { registerDrawingObjects } from './paragraph-drawings'
import type { DocyReadState } from './read-state'
import type { DocySaveContext } from './save-context'

const loaders = new WeakMap<DocyReadState, DrawingContentLoader>()
const writers = new WeakMap<DocySaveContext, DrawingContentWriter>()

/**
 * Returns the loader for all drawings of a payload. There is only one, because connectors can be attached to any
 * drawing of the document.
 */
export function loaderOf(state: DocyReadState): DrawingContentLoader {
  const known = loaders.get(state)
  if (known) return known
  const { document, stream } = state
  const loader = new DrawingContentLoader({
    isDocument: true,
    media: mediaOf(document),
    readTextBox: text => void new DocyBodyReader(state).readInto(text, stream.bytesLeft),
    findTableStyle: name => state.style(name),
  })
  loaders.set(state, loader)
  return loader
}

export function writerOf(context: DocySaveContext): DrawingContentWriter {
  const known = writers.get(context)
  if (known) return known
  const { document, collector } = context
  const writer = new DrawingContentWriter({
    mode: collector ? 'clipboard' : 'file',
    media: mediaOf(document),
    writeTextBox: text => new DocyBodyWriter(context).writeContent(text.content),
    nameTableStyle: id => context.style(id),
  })
  writers.set(context, writer)
  return writer
}

/**
 * Attaches connectors to the drawings at their ends, and remembers which pictures the drawings use. Must be called when
 * all texts are read.
 */
export function finishDrawings(state: DocyReadState): void {
  const loader = loaderOf(state)
  if (state.hasUnreadDrawings) loader.keepAllPictures()
  loader.end()
}

registerDrawingObjects({
  write(context, graphic) {
    if (graphic instanceof GraphicObjectBase) writerOf(context).writeDrawing(context.stream, graphic)
  },
  read(state, drawing) {
    const { stream } = state
    const graphic = loaderOf(state).readDrawing(stream, stream.bytesLeft, drawing)
    const { xfrm } = graphic?.props.spPr ?? {}
    if (!graphic || !xfrm || hasFrame(xfrm)) return graphic
    // The drawing has no size of its own, so it gets the size that the text has for it.
    const { Width = 0, Height = 0 } = drawing.extent ?? {}
    const box = { offX: 0, offY: 0, extX: Width, extY: Height, chOffX: 0, chOffY: 0, chExtX: Width, chExtY: Height }
    const placed = new CTransform2D({ ...box, rot: xfrm.rot, flipH: xfrm.flipH, flipV: xfrm.flipV })
    shapeFields.xfrm.put(graphic, placed.share())
    return graphic
  },
})
