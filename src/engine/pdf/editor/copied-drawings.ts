/** Clipboard data for selected texts and drawings on PDF pages. */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { blocksToHtml } from '../../common/clipboard/blocks-to-html'
import { ClipboardDataType, type CopyCollector } from '../../common/clipboard/clipboard-kinds'
import { CopyHtmlElement } from '../../common/clipboard/copy-html-element'
import { copiedPicture } from '../../common/clipboard/drawing-html'
import { textOfFragment } from '../../common/clipboard/plain-text'
import { shapeTextPayload } from '../../common/clipboard/shape-text-payload'
import { tablesAndPicturesToHtml, textOfDrawings } from '../../common/clipboard/slide-html'
import { slidePayload } from '../../common/clipboard/slide-payload'
import { copyMembers } from '../../common/drawing/control/commands/grouping'
import { getEditedText, getTextTargetContent } from '../../common/drawing/control/text/text-target'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { copyDrawings } from '../../common/drawing/objects/shape/connector-ties'
import { CPresentation } from '../../slide/model/presentation'
import { copySelected } from '../../word/blocks/container-copy'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import { annotationsPayload } from '../annotations/annotation-payload'
import { drawingHolders } from '../document/page-object'
import { shownSizeInMillimetres } from '../document/page-transforms'
import { turnAsShown } from '../drawings/turned-drawings'
import { CPdfField } from '../forms/field'
import { fieldsPayload } from '../forms/field-payload'
import { annotationsToCopy, drawingsToCopy, stampsToCopy } from './copy-code'
import { pictureOfStamp } from './copied-stamp'
import type { PdfEditor } from './pdf-editor'

const { Text, Html, Internal, Image } = ClipboardDataType

/**
 * Tries the sources in a fixed order: text being edited, form fields, then annotations, stamps and
 * drawings together. The first two end the call, so nothing from a later source is mixed in.
 * `kinds` is a bit mask of the requested formats, and a format that is not requested is not set.
 */
export function fillCopyOfDrawings(editor: PdfEditor, collector: CopyCollector, kinds: number): void {
  const { drawings } = editor
  const edited = getEditedText(drawings) && getTextTargetContent(drawings)
  if (edited) {
    const copied = runWithoutHistory(() => copySelected(edited))
    const content = copied.elements.map(({ element }) => element)
    // An empty text selection ends the copy with nothing set. It does not fall back to the drawing
    // that contains the text.
    if (content.length === 0) return
    // The copies find their styles through their parent.
    for (const element of content) element.parent ??= edited
    if (kinds & Text) collector.setData(Text, textOfFragment(copied))
    if (kinds & Html) collector.setData(Html, blocksToHtml(content))
    const payload = kinds & Internal ? shapeTextPayload(copied) : undefined
    if (payload !== undefined) collector.setData(Internal, payload)
    return
  }
  // Drawings whose holder is not a form field drop out here, because `flatMap` flattens the empty
  // array away.
  const fields = getSelectedDrawings(drawings).flatMap(drawing => {
    const holder = drawingHolders.get(drawing)
    return holder instanceof CPdfField ? holder : []
  })
  // One field is enough to take this branch. Drawings selected with it are then left out, and no
  // text or HTML is offered.
  if (fields.length > 0) {
    const payload = kinds & Internal ? fieldsPayload(fields) : undefined
    if (payload !== undefined) collector.setData(Internal, payload)
    return
  }
  const annotations = annotationsToCopy(editor)
  // This fills the internal format early, so the slide payload at the end must not be set as well.
  if (annotations.length > 0 && kinds & Internal) collector.setData(Internal, annotationsPayload(annotations))
  const stamps = runWithoutHistory(() => stampsToCopy(editor).flatMap(stamp => pictureOfStamp(stamp) ?? []))
  const originals = drawingsToCopy(editor)
  // A single original inside a group switches the copying of all of them to `copyMembers`.
  const copyAll = originals.some(({ group }) => group) ? copyMembers : copyDrawings
  const copies = [...runWithoutHistory(() => copyAll(originals)), ...stamps]
  if (copies.length === 0) {
    // Only annotations are left here. Two without comments give "\r\n", which `trim` reduces to
    // nothing, so no text is set. "a" and a missing comment give "a\r\n", which is set.
    const written = annotations.map(({ comment }) => comment?.text ?? '').join('\r\n')
    if (kinds & Text && written.trim() !== '') collector.setData(Text, written)
    return
  }
  // `turnAsShown` recalculates too, but returns early on a page with rotation 0, so it can't
  // replace this step.
  for (const copy of copies) copy.recalculate()
  const text = textOfDrawings(copies)
  if (kinds & Text && text !== '') collector.setData(Text, text)
  // The picture is taken from the HTML, so the HTML is also built when only an image is requested.
  if (kinds & (Html | Image)) {
    const html = stamps.length > 0 ? picturesToHtml(stamps) : tablesAndPicturesToHtml(originals)
    const picture = copiedPicture(html)
    if (kinds & Html) collector.setData(Html, html)
    if (kinds & Image && picture) collector.setData(Image, picture)
  }
  if (annotations.length > 0) return
  // Drawings are copied in the same format as those on slides.
  const page = drawingHolders.get(drawings.selectedDrawings[0]!)?.page
  // Only the copies are turned, so the drawings on the page keep their frames. On a page rotated
  // by 90 degrees, each copy gains π/2 of rotation and its middle moves, while its width and
  // height stay. The size below is that of the rotated page too, so both match.
  if (page) runWithoutHistory(() => turnAsShown(copies, page))
  const size = page ? shownSizeInMillimetres(page) : { width: 0, height: 0 }
  // The presentation only serves as the source for the payload, so it is kept out of the object
  // registry.
  const source = objectRegistry.withoutRegistration(() => new CPresentation())
  const payload = kinds & Internal ? slidePayload(source, { size, drawings: copies, slides: [] }) : undefined
  if (payload !== undefined) collector.setData(Internal, payload)
}

/** Returns HTML with the given pictures. It is built from their data, because new pictures can't be drawn yet. */
function picturesToHtml(pictures: readonly GraphicObjectBase[]): string {
  const line = new CopyHtmlElement('p')
  for (const { extX, extY, props } of pictures) {
    // A side shorter than half a pixel would round to 0, so it is raised to 1 to keep the picture
    // visible.
    const [width, height] = [extX, extY].map(side => String(Math.max(1, Math.round(side / millimetresPerPixel))))
    line.append(new CopyHtmlElement('img', { width, height, src: props.blipFill?.rasterImageId }))
  }
  return line.html
}
