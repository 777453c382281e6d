import type { CPdfDocument } from '../document/pdf-document'
import { nextLevel } from '../document/page-stack'
import { pageObjectLists } from '../document/pdf-page'
import { PdfAnnotationType } from '../module/pdf-codes'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { CPdfDrawing } from '../drawings/page-drawing'
import { needCode } from '../../common/base/needs-code'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CPdfAnnotation } from './annotation'
import { isAnswer, reviewStates, stateModels, type AnnotationInfo } from './annotation-info'
import type { CPdfComment } from './annotation-props'
import { fileAnnotationsOf } from './file-annotations'

const { Square, Circle, Ink } = PdfAnnotationType
/** Types that the pictures of pages show even if the file has only their fields. */
const drawnWithoutPicture: ReadonlySet<PdfAnnotationType> = new Set([Square, Circle, Ink])

/**
 * Adds the annotations of a file to their pages, without recording it. `pageOffset` is the index of the file's first
 * page. Returns the annotations that don't refer to another one.
 */
export function loadAnnotations(
  document: CPdfDocument,
  infos: readonly AnnotationInfo[],
  pageOffset: number,
): readonly CPdfAnnotation[] {
  const file = fileAnnotationsOf(document)
  const levels = new Map(infos.map(info => [info, nextLevel()]))
  const all = infos.filter(info => !loadDrawing(document, info, pageOffset, levels.get(info)!))
  const byNumber = numbered(all)
  // A reply without its comment isn't loaded, and stays unchanged in the file.
  file.add(all.filter(info => rootOf(info, byNumber)))
  const answers = findAnswers(all)
  for (const info of all) {
    const { originIndex } = document.pages[pageOffset + info.page]?.entry ?? {}
    // Some programs also add a picture to replies, which must be hidden.
    if (isAnswer(info) && originIndex !== undefined) document.file?.showAnnotation(originIndex, info.AP.i, false)
  }
  const created = all.flatMap(info => {
    if (info.type === PdfAnnotationType.Popup || isAnswer(info)) return []
    const page = document.pages[pageOffset + info.page]
    if (!page) return []
    const annotation = createAnnotationFromInfo(info, answers.get(info.AP.i))
    const { originIndex = -1 } = page.entry
    const hasPicture = info.hasPicture || drawnWithoutPicture.has(info.type)
    const level = levels.get(info)!
    annotation.source = { file: document.file, originIndex, hasPicture, props: annotation.props, level }
    annotation.level = level
    annotation.isDrawnByFile = true
    return [{ info, page, annotation }]
  })
  runWithoutHistory(() => {
    for (const page of new Set(created.map(entry => entry.page))) {
      const annotations = created.filter(entry => entry.page === page).map(({ annotation }) => annotation)
      pageObjectLists.annotations.insert(page, page.objects.annotations.length, annotations)
    }
  })
  return created.filter(({ info }) => info.RefTo === undefined).map(({ annotation }) => annotation)
}

/** Module that is loaded with the first file that contains a drawing of this editor. */
let storedDrawings: typeof import('../drawings/stored-drawing') | undefined
const loadStoredDrawings = async (): Promise<void> => void (storedDrawings = await import('../drawings/stored-drawing'))

/** Loads the drawing that a stamp of this editor represents. Returns false if there is none or it is damaged. */
function loadDrawing(document: CPdfDocument, info: AnnotationInfo, pageOffset: number, level: number): boolean {
  const { stored, AP } = info
  const page = document.pages[pageOffset + info.page]
  if (!page || stored === undefined) return false
  if (!storedDrawings) needCode(loadStoredDrawings)
  const drawing = storedDrawings?.readStoredDrawing(stored, page)
  if (!drawing) return false
  const object = new CPdfDrawing(drawing)
  const { originIndex = -1 } = page.entry
  object.source = { file: document.file, originIndex, objectNumber: AP.i, stored, level }
  object.level = level
  object.isDrawnByFile = true
  runWithoutHistory(() => {
    drawingFields.parent.put(drawing, page)
    drawingFields.deleted.put(drawing, false)
    pageObjectLists.drawings.insert(page, page.objects.drawings.length, [object])
  })
  object.isChanged = false
  fileAnnotationsOf(document).drawings.set(AP.i, info.page)
  return true
}

/** Creates annotations with their replies. They are on no page yet. */
export function createAnnotationsFromInfos(infos: readonly AnnotationInfo[]): readonly CPdfAnnotation[] {
  const answers = findAnswers(infos)
  return infos.flatMap(info => (isAnswer(info) ? [] : createAnnotationFromInfo(info, answers.get(info.AP.i))))
}

function createAnnotationFromInfo({ props }: AnnotationInfo, answers: Answers = noAnswers): CPdfAnnotation {
  const { replies, states } = answers
  const state = states.findLast(({ StateModel }) => StateModel === stateModels.review)
  const newProps = props.copy()
  const comment = props.comment.copy()
  if (replies.length > 0) comment.replies = replies
  if (state?.State === reviewStates.solved) comment.solved = true
  // The numbers of annotations from the clipboard don't exist in the file.
  if (states.length > 0 && comment.objectNumber !== undefined) comment.stateNumbers = states.map(({ AP }) => AP.i)
  newProps.comment = comment.share()
  return new CPdfAnnotation(newProps.share())
}

interface Answers {
  readonly replies: readonly Readonly<CPdfComment>[]
  /** Replies that only change the state of the comment. */
  readonly states: readonly AnnotationInfo[]
}

const noAnswers: Answers = { replies: [], states: [] }

/**
 * Returns the replies to each comment, by the comment's number. A reply to a reply belongs to the comment at the end of
 * its chain. It is left out if its chain is broken or circular.
 */
function findAnswers(infos: readonly AnnotationInfo[]): ReadonlyMap<number, Answers> {
  const byNumber = numbered(infos)
  const found = new Map<number, { replies: Readonly<CPdfComment>[]; states: AnnotationInfo[] }>()
  // Pages can share a reply, which is then listed for each of them.
  for (const info of byNumber.values()) {
    if (!isAnswer(info)) continue
    const root = rootOf(info, byNumber)
    if (!root) continue
    const answers = found.get(root.AP.i) ?? { replies: [], states: [] }
    found.set(root.AP.i, answers)
    if (info.StateModel === stateModels.review || info.StateModel === stateModels.marked) {
      // The state of a reply isn't the state of the comment.
      if (subjectOf(info, byNumber) === root) answers.states.push(info)
    } else answers.replies.push(info.props.comment)
  }
  return found
}

type InfosByNumber = ReadonlyMap<number, AnnotationInfo>

const numbered = (infos: readonly AnnotationInfo[]): InfosByNumber => new Map(infos.map(info => [info.AP.i, info]))

/**
 * Returns the annotation that a state belongs to, or undefined if it is missing. In some programs each state is a reply
 * to the state before it. The chain of replies must have an end.
 */
function subjectOf(state: AnnotationInfo, byNumber: InfosByNumber): AnnotationInfo | undefined {
  let info: AnnotationInfo | undefined = state
  while (info && isAnswer(info) && info.StateModel !== undefined) info = byNumber.get(info.RefTo!)
  return info
}

/** Returns the comment at the end of a chain of replies, or undefined if the chain is broken or circular. */
function rootOf(answer: AnnotationInfo, byNumber: InfosByNumber): AnnotationInfo | undefined {
  const passed = new Set<AnnotationInfo>()
  let info: AnnotationInfo | undefined = answer
  while (info && isAnswer(info)) {
    if (passed.has(info)) return undefined
    passed.add(info)
    info = byNumber.get(info.RefTo!)
  }
  return info
}
