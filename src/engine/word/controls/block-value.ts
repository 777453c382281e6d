/*
 * Reads and writes the content of a block control as plain text, with one line for each paragraph.
 * Writing goes line by line, rewrites paragraphs whose text differs, adds or removes paragraphs at
 * the end, and finally decides whether the placeholder shows. These steps share the placeholder
 * flag in the settings: while it is set, the control counts as empty and new text is kept from
 * looking like the placeholder.
 */
import { enterControls } from '../blocks/element-controls'
import { addElements, removeElements } from '../blocks/container-content'
import type { CBlockContainer } from '../blocks/block-container'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { textElements } from '../text/run/run-content'
import { changedRunProps } from '../text/run/run-formatting'
import { noRunProps } from '../text/run/recorded-run-props'
import { CTextRun } from '../text/run/text-run'
import type { CBlockContentControl } from './block-control'
import { elementsIn } from './block-elements'
import { controlFields } from './control-settings'
import { writtenText } from './control-value'
import { fillParagraph, hasPlaceholder, itemsToAskWith, namePrompt } from './placeholder'

/**
 * The pair comes first so that it counts as one line end: "a\r\nb" gives two lines, not three.
 */
const lineEnd = /\r\n|[\n\r]/

/** Returns the paragraphs of a control in their order. Empty if it also contains other elements. */
function paragraphsIn(control: CBlockContentControl): readonly CParagraph[] {
  const elements = elementsIn(control)
  const paragraphs = elements.filter(isParagraph)
  return paragraphs.length === elements.length ? paragraphs : []
}

/**
 * Returns the text of a control, with one line for each paragraph. Empty if it shows its placeholder, and undefined if
 * it contains more than paragraphs.
 */
export function textOfBlock(control: CBlockContentControl): string | undefined {
  if (control.settings.isPlaceholderShown) return ''
  const paragraphs = paragraphsIn(control)
  // A control without elements in the text also gives undefined, as it has no paragraphs.
  return paragraphs.length === 0 ? undefined : paragraphs.map(writtenText).join('\n')
}

/** Replaces the text of a control. Lines that stay the same keep their formatting. */
export function setBlockText(control: CBlockContentControl, text: string): void {
  const paragraphs = paragraphsIn(control)
  const container = containerOf(paragraphs[0]?.parent)
  if (!container || textOfBlock(control) === text) return
  const lines = text.split(lineEnd)
  runWithoutTrackedRevisions(() => {
    const wasAsking = control.settings.isPlaceholderShown === true
    lines.forEach((line, i) => {
      // With 2 paragraphs and 4 lines, the lines at 2 and 3 go 1 and 2 places after the last old
      // paragraph, which keeps them in order.
      const paragraph = paragraphs[i] ?? addParagraph(container, paragraphs.at(-1)!, i - paragraphs.length + 1)
      // A placeholder is overwritten even if its text happens to equal the new line, because its
      // formatting has to go too.
      if (wasAsking || writtenText(paragraph) !== line) write(paragraph, line, lookOf(control, paragraphs[0]!))
    })
    // `split` returns at least one line, so the first paragraph stays.
    for (const paragraph of paragraphs.slice(lines.length).toReversed()) removeElements(container, paragraph.index)
    const [first] = paragraphs
    const asks = text === '' && hasPlaceholder(control.settings, first)
    if (asks) fillParagraph(first!, itemsToAskWith(control.settings, first, control.settings.textPr ?? noRunProps))
    // Has to follow the loop, since `lookOf` needs the old state of the flag for each line.
    controlFields.isPlaceholderShown.set(control, asks || undefined)
  })
}

/** Changes the placeholder text of a control. */
export function setBlockPrompt(control: CBlockContentControl, text: string): void {
  const [first] = paragraphsIn(control)
  const { textPr = noRunProps } = control.settings
  // If the placeholder isn't showing, the paragraphs hold real text and stay untouched.
  if (!first || !namePrompt(control, first, text, textPr) || !control.settings.isPlaceholderShown) return
  const asks = hasPlaceholder(control.settings, first)
  fillParagraph(first, asks ? itemsToAskWith(control.settings, first, textPr) : [])
  controlFields.isPlaceholderShown.set(control, asks || undefined)
}

function lookOf({ settings }: CBlockContentControl, paragraph: CParagraph): CTextRun['pr'] {
  const [run] = runsOf(paragraph)
  const look = settings.textPr ?? run?.pr ?? noRunProps
  // Null removes both properties, so that text written over the placeholder doesn't take over its
  // look.
  return settings.isPlaceholderShown ? changedRunProps(look, { Color: null, RStyle: null }).share() : look
}

function write(paragraph: CParagraph, text: string, pr: CTextRun['pr']): void {
  const run = new CTextRun(paragraph)
  run.pr = pr
  run.fill(textElements(text))
  fillParagraph(paragraph, [run])
}

/** Adds a paragraph inside the same controls as `last`, `distance` places after it. */
function addParagraph(container: CBlockContainer, last: CParagraph, distance: number): CParagraph {
  const paragraph = container.createParagraph()
  paragraph.pr = last.pr
  paragraph.markPr = last.markPr
  // Without these controls, the new line would lie outside the control and be missing from its
  // text.
  enterControls(paragraph, last.controls)
  addElements(container, last.index + distance, [paragraph])
  return paragraph
}
