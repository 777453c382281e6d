import { addHyperlink as enclose, type NewHyperlink } from '../../text/containers/add-hyperlink'
import { addToContent } from '../../text/containers/container-items'
import { CHyperlinkContainer, hyperlinkFields } from '../../text/containers/hyperlink-container'
import { insertAtPlace, replaceItem } from '../../text/containers/item-rows'
import type { CFieldCharGroup } from '../../text/fields/complex-field'
import { stretchesOfResult } from '../../text/fields/field-editing'
import { quoteArgument } from '../../text/fields/field-instruction'
import { removeFieldCode, setInstruction } from '../../text/fields/field-parts'
import { CParagraphBookmark } from '../../text/marks/bookmark-mark'
import { correctContent } from '../../text/paragraph/content-correction'
import { canAddHyperlink } from '../../text/paragraph/hyperlink-range'
import { headingAnchor } from '../../text/paragraph/interface-items'
import { insertContentItems, runsOf } from '../../text/paragraph/paragraph-content'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { CRunProps, type RunPropsRequest } from '../../text/props/run-props'
import { isolate, removeStretches } from '../../text/revisions/run-revisions'
import { textElements } from '../../text/run/run-content'
import { CTextRun } from '../../text/run/text-run'
import { acceptsItems } from '../../text/typing/typing'
import { runAction } from '../actions'
import { acceptsInsertion } from '../control-rights'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { moveCursorToPlace } from '../field-edits'
import { selectedParagraph, selectWithinParagraph } from '../selected-paragraph'
import { makePlaceInTexts } from '../selected-texts'

export interface LinkTarget extends NewHyperlink {
  /** Id of a heading to which the link leads, instead of an anchor. */
  readonly heading?: string | undefined
}

/** Changes to a link. Its other properties remain unchanged. */
export interface HyperlinkRequest extends LinkTarget {
  readonly link: CHyperlinkContainer | CFieldCharGroup
}

/**
 * Whether a link can be added. If several paragraphs are selected, a link with its own text can always be added after
 * them.
 */
export function canAddLink(document: Document): boolean {
  const paragraph = selectedParagraph(document)
  return !paragraph || (acceptsItems(paragraph) && canAddHyperlink(paragraph))
}

/**
 * Changes the selection to a link, or inserts the link text at the cursor or after several selected paragraphs. Returns
 * false if no link is possible there, or if several paragraphs are selected and no link text is given.
 */
export function addHyperlink(document: Document, target: LinkTarget): boolean {
  const isOne = selectedParagraph(document) !== undefined
  const isPossible = target.text === undefined ? isOne : !isOne || acceptsInsertion(document)
  if (!isPossible || !canAddLink(document)) return false
  return runAction(document, DocumentAction.Links, () => {
    // The link text is typed like other text, so that a control around the selection stays.
    if (isOne && target.text !== undefined) makePlaceInTexts(document)
    const paragraph = selectWithinParagraph(document)
    if (paragraph) enclose(paragraph, { ...target, anchor: anchorOf(document, target) })
  })
}

export function modifyHyperlink(document: Document, changes: HyperlinkRequest): boolean {
  const { link } = changes
  return runAction(document, DocumentAction.Links, () => {
    const request = { ...changes, anchor: anchorOf(document, changes) }
    if (link instanceof CHyperlinkContainer) changeContainer(document, link, request)
    else changeField(document, link, request)
  })
}

/** Changes a link to ordinary text. */
export function removeHyperlink(document: Document, link: HyperlinkRequest['link']): boolean {
  return runAction(document, DocumentAction.Links, () => {
    if (link instanceof CHyperlinkContainer) dissolveContainer(document, link)
    else dissolveField(link)
  })
}

/** Returns the anchor of a link. A heading gets a hidden bookmark if it has none yet. */
function anchorOf({ paragraphs, bookmarks }: Document, { anchor, heading: id }: LinkTarget): string | undefined {
  const heading = id === undefined ? undefined : paragraphs.find(paragraph => paragraph.id === id)
  if (!heading) return anchor
  const usual = headingAnchor(heading)
  const known = bookmarks.find(usual)
  if (known?.start.paragraph === heading) return usual
  // The usual name belongs to another heading that begins with the same words.
  const name = known ? bookmarks.newRefBookmarkName() : usual
  const bookmarkId = bookmarks.newBookmarkId()
  const marks = [true, false].map(isStart => new CParagraphBookmark({ bookmarkId, name, isStart }))
  insertContentItems(heading, 0, marks)
  correctContent(heading)
  return name
}

const plainText: RunPropsRequest = { RStyle: null, Underline: null, Color: null, Unifill: null }

function changeContainer(document: Document, link: CHyperlinkContainer, request: HyperlinkRequest): void {
  const { address, anchor, tooltip, text } = request
  if (anchor) {
    hyperlinkFields.anchor.set(link, anchor)
    hyperlinkFields.address.set(link, undefined)
  } else if (address !== undefined) {
    hyperlinkFields.address.set(link, address)
    hyperlinkFields.anchor.set(link, undefined)
  }
  if (tooltip !== undefined) hyperlinkFields.tooltip.set(link, tooltip || undefined)
  const { paragraph } = link
  if (!text || !paragraph) return
  const runs = [...runsOf(link)]
  const run = newText(paragraph, text, runs[0]?.pr)
  run.pr = Object.assign(run.pr.copy(), { RStyle: document.styles.props.Hyperlink }).share()
  removeStretches(runs.map(old => ({ run: old, position: 0, count: old.elements.length })))
  addToContent(link, link.content.length, [run])
  correctContent(paragraph)
  moveCursorToPlace(document, { run, position: run.elements.length })
}

/**
 * Creates a run for text that replaces other text. While changes are tracked, both remain until the change is accepted
 * or rejected.
 */
function newText(paragraph: CParagraph, text: string, props?: Readonly<CRunProps>): CTextRun {
  const run = new CTextRun(paragraph)
  const runProps = props?.copy() ?? new CRunProps()
  runProps.PrChange = undefined
  run.pr = runProps.share()
  run.fill(textElements(text))
  return run
}

/** Changes a link that is a field. Other switches of the field remain unchanged. */
function changeField(document: Document, field: CFieldCharGroup, request: HyperlinkRequest): void {
  const { address, anchor, tooltip, text } = request
  const { instruction } = field
  const isMoved = Boolean(anchor) || address !== undefined
  const target = isMoved ? (anchor ? undefined : address) : instruction.args[0]
  const targetAnchor = isMoved ? anchor : instruction.argumentOf('l')
  const tip = tooltip ?? instruction.argumentOf('o')
  const others = instruction.switches.flatMap(({ name }, i) =>
    name === 'l' || name === 'o' ? [] : (instruction.switchTexts[i] ?? []),
  )
  const parts = [
    ...(target ? [quoted(target)] : []),
    ...(targetAnchor ? [`\\l ${quoted(targetAnchor)}`] : []),
    ...(tip ? [`\\o ${quoted(tip)}`] : []),
    ...others,
  ]
  setInstruction(field, ` HYPERLINK ${parts.join(' ')} `)
  const { separator, paragraph } = field
  if (text && separator?.run && paragraph) {
    const stretches = stretchesOfResult(field)
    const added = newText(paragraph, text, stretches[0]?.run.pr ?? separator.run.pr)
    removeStretches(stretches)
    const { run } = separator
    insertAtPlace({ run, position: run.elements.indexOf(separator) + 1 }, [added])
    correctContent(paragraph)
  }
  const { end } = field
  if (end?.run) moveCursorToPlace(document, { run: end.run, position: end.run.elements.indexOf(end) })
}

/** Returns a text in quotes, even if none are needed, because other programs expect them. */
function quoted(text: string): string {
  const argument = quoteArgument(text)
  return argument.startsWith('"') ? argument : `"${argument}"`
}

function dissolveContainer(document: Document, link: CHyperlinkContainer): void {
  const { paragraph } = link
  const last: CTextRun | undefined = [...runsOf(link)].at(-1)
  const items = link.releaseContent()
  replaceItem(link, items)
  for (const item of items) item.applyRunProps(plainText, true)
  if (!paragraph) return
  correctContent(paragraph)
  if (last?.paragraph) moveCursorToPlace(document, { run: last, position: last.elements.length })
}

function dissolveField(field: CFieldCharGroup): void {
  for (const { run, position, count } of stretchesOfResult(field).toReversed()) {
    isolate(run, position, position + count).applyRunProps(plainText, true)
  }
  removeFieldCode(field)
}
