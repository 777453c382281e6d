/** Blacking out: removes the content under redaction marks from the file, so that nobody can read it again. */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { objectRegistry } from '../../common/base/object-registry'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { CPdfAnnotation } from '../annotations/annotation'
import { AnnotationAction } from '../annotations/annotation-dfh'
import { annotationFields } from '../annotations/annotation-props'
import { insertRedactMarks, type PageQuads, redactionLook } from '../annotations/markup-commands'
import { pdfColorToRgb } from '../annotations/pdf-colors'
import { PdfAnnotationType } from '../module/pdf-codes'
import type { Redaction } from '../module/rendering-module'
import { leaveActiveObject } from './active-object'
import { isCovered } from './covered-objects'
import { cutDrawings } from './cut-drawings'
import { cutTextMarks } from './cut-text-marks'
import { replaceFile } from './file-steps'
import { hideInComments } from './hide-in-comments'
import { doAction } from './history-actions'
import { drawingHolders, pageLayers, type PdfPageObject } from './page-object'
import type { CPdfDocument } from './pdf-document'
import { pageObjectLists, type CPdfPage } from './pdf-page'

interface CoveredPage {
  readonly page: CPdfPage
  readonly quads: readonly (readonly number[])[]
  /** Colour of the blacked-out area, in the format of annotation colours. */
  readonly color: readonly number[] | undefined
  /** Redaction marks that are being applied. They stay on the page, but not in the file. */
  readonly marks: readonly CPdfAnnotation[]
}

const isMark = (object: PdfPageObject): object is CPdfAnnotation =>
  object instanceof CPdfAnnotation && object.type === PdfAnnotationType.Redact && object.props.redactionId === undefined

/**
 * Returns the pages with marks that are not applied yet. If the marks of a page differ in colour, the last one counts.
 */
function markedPages({ pages }: CPdfDocument): readonly CoveredPage[] {
  return pages
    .map(page => {
      const marks = page.objects.annotations.filter(isMark)
      const quads = marks.flatMap(({ props }) => props.quads ?? [])
      return { page, marks, quads, color: marks.at(-1)?.props.interiorColor }
    })
    .filter(({ marks }) => marks.length > 0)
}

/** Returns what the file loses. `gone` are the objects that go with it. */
function redactionOf(
  { page, quads, color, marks }: CoveredPage,
  gone: ReadonlySet<PdfPageObject>,
  handlers: Pick<Redaction, 'onWordsFound' | 'onDataRemoved'>,
): readonly Redaction[] {
  const { originIndex } = page.entry
  const { r, g, b } = pdfColorToRgb(color)
  if (originIndex === undefined || quads.length === 0) return []
  const covered = new Map(
    objectsOn(page).flatMap(object => {
      const isGone = gone.has(object) || marks.some(mark => mark === object)
      return (object.fileNumbers ?? []).map(number => [number, isGone] as const)
    }),
  )
  const removedTexts = objectsOn(page)
    .filter(object => gone.has(object))
    .flatMap(({ shownText, valueText }) => [shownText, valueText].flatMap(text => text || []))
  return [{ page: originIndex, quads, color: [r, g, b], covered, removedTexts, ...handlers }]
}

const objectsOn = ({ objects }: CPdfPage): readonly PdfPageObject[] => pageLayers.flatMap(layer => objects[layer])

/**
 * Removes everything under the marks, in one undo step. Returns false if there are no marks, if the file or the marks
 * have changed meanwhile, or if the user may not edit the file.
 */
export function applyRedaction(document: CPdfDocument): Promise<boolean> {
  const marked = markedPages(document)
  // Marks can be removed while the file is being rewritten.
  const areThere = (): boolean =>
    marked.every(({ page, marks }) => marks.every(mark => isMark(mark) && page.objects.annotations.includes(mark)))
  return redact(document, marked, areThere, () => marked.map(({ marks }) => marks))
}

/** Removes everything in the given areas, in one undo step, and adds marks there. */
export function blackOut(document: CPdfDocument, areas: readonly PageQuads[]): Promise<boolean> {
  const covered = areas.flatMap(({ page: index, quads }) => {
    const page = document.pages[index]
    return page && quads.length > 0 ? [{ page, quads, color: redactionLook.interiorColor, marks: [] }] : []
  })
  const mark = ({ page, quads }: CoveredPage): readonly CPdfAnnotation[] =>
    insertRedactMarks(document, [{ page: page.index, quads }])
  return redact(
    document,
    covered,
    () => true,
    () => covered.map(mark),
  )
}

/**
 * Removes the covered content, unless `isStillWanted` returns false after the file was rewritten. `getMarks` is called
 * in the action and returns the marks of each page.
 */
async function redact(
  document: CPdfDocument,
  covered: readonly CoveredPage[],
  isStillWanted: () => boolean,
  getMarks: () => readonly (readonly CPdfAnnotation[])[],
): Promise<boolean> {
  leaveActiveObject(document)
  const { file } = document
  if (!file || covered.length === 0) return false
  const before = file.bytes
  const gone = new Set(covered.flatMap(({ page, quads }) => objectsOn(page).filter(object => isCovered(object, quads))))
  /** Functions that hide the blacked-out words in texts of each page. */
  const hiders = new Map<CPdfPage, (text: string) => string>()
  let isDataRemoved = false
  const redactions = covered.flatMap(area =>
    redactionOf(area, gone, {
      onWordsFound: hide => hiders.set(area.page, hide),
      onDataRemoved: () => (isDataRemoved = true),
    }),
  )
  const redacted = redactions.length > 0 ? await file.redact(redactions) : before
  const cuts = await Promise.all(
    covered.map(async ({ page, quads, color }) => {
      const { r, g, b } = pdfColorToRgb(color)
      const objects = objectsOn(page).filter(object => gone.has(object))
      return { page, drawings: await cutDrawings(objects, { quads, color: `rgb(${r} ${g} ${b})` }) }
    }),
  )
  const isSame = document.file === file && file.bytes === before
  if (!isSame || !covered.every(({ page }) => document.pages.includes(page)) || !isStillWanted()) return false
  const isDone = doAction(document, AnnotationAction.ApplyRedaction, () => {
    if (redacted !== before) replaceFile(document, redacted, true)
    const objects = document.pages.flatMap(objectsOn)
    for (const marks of getMarks()) {
      const id = `${marks[0]?.page?.id}_redact_${objectRegistry.newId()}`
      for (const mark of marks) annotationFields.redactionId.set(mark, id)
    }
    for (const object of gone) {
      const { page, layer } = object
      if (page) pageObjectLists[layer].remove(page, page.objects[layer].indexOf(object))
    }
    for (const { page, quads } of covered) cutTextMarks(page, quads)
    for (const [page, hide] of hiders) hideInComments(page, hide)
    const hideAll = (text: string): string => [...hiders.values()].reduce((rest, hide) => hide(rest), text)
    // Removed fields are included, because they can still have hidden places.
    for (const object of objects) object.hideUnseen?.(hideAll)
    for (const { page, drawings } of cuts) {
      for (const { picture, frame, level } of drawings) {
        document.pageDrawings.insertDrawing(picture, page.index)
        const holder = drawingHolders.get(picture)
        // Objects above the drawing stay above its picture.
        if (holder && level !== undefined) holder.level = level
        writeFrame(picture, frame)
      }
    }
    return true
  })
  if (isDone && isDataRemoved) document.editor?.reportError(c_oZylError.ID.AttachedDataRemovedError)
  return isDone
}
