/*
 * Gives empty placeholder shapes the text they show until they are filled. For each such drawing,
 * the lines are chosen by page kind and placeholder kind, then compared with those shown last.
 * Only a difference leads to new text content and marks the shape's content for layout. The memory
 * of shown lines is shared by all pages and lives outside the document, so repeated calls without
 * changes leave the drawings alone.
 */
import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { fontsVersion } from '../../common/libfont/fonts-version'
import { translate } from '../../common/base/translate'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeTextContent } from '../../common/drawing/shape-text/shape-text-content'
import { showsPrompt } from '../../common/drawing/shape-text/shape-text-drawing'
import { createTextRun } from '../../word/text/fields/field-result'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { paragraphFields } from '../../word/text/paragraph/paragraph-changes'
import { kindOf, placeholderOf } from './placeholders'
import type { SlidePage } from './slide-page'

const { body, chart, clipArt, ctrTitle, dgm, ftr, media, pic, sldImg, subTitle, tbl, title } = PlaceholderType

/**
 * English keys for `translate`. Kinds without an entry, such as `body` and `obj`, get the general
 * text prompt in `promptLines`.
 */
const prompts: { readonly [Type in PlaceholderType]?: string } = {
  [title]: 'Tap to add a title',
  [ctrTitle]: 'Tap to add a title',
  [subTitle]: 'Tap to add a subtitle',
  [pic]: 'Picture',
  [clipArt]: 'Picture',
  [chart]: 'Chart',
  [dgm]: 'Diagram',
  [media]: 'Media',
  [tbl]: 'Table',
  [sldImg]: '',
}

/**
 * Prompts in the body placeholder of a master and in the layouts' placeholders for any content, one for each text
 * level.
 */
const levels = ['First level', 'Second level', 'Third level', 'Fourth level', 'Fifth level']

/** Returns the lines of the prompt in an empty placeholder. */
function promptLines(page: SlidePage, drawing: Shape): readonly string[] {
  const placeholder = placeholderOf(drawing)
  if (!placeholder) return []
  // A missing type becomes `obj` here, so the check for the level prompts reads `placeholder.type`
  // itself. On a layout, a missing type gives five lines, while an explicit `obj` gets the single
  // line at the end.
  const kind = kindOf(placeholder)
  // On a slide, only a custom prompt of the layout or the last line of this function applies. The
  // branches after this block are for layouts, masters and other pages.
  if (page.drawingParentKind === 'slide') {
    const source = page.placeholderSource?.findPlaceholder?.(placeholder, page.isSingleBody(drawing))
    if (source && placeholderOf(source)?.hasCustomPrompt)
      return source.getParagraphs?.().map(paragraph => getText(paragraph)) ?? []
  } else if (kind === title) return [translate('Title')]
  else if (kind === ftr) return [translate('Footer')]
  else if (kind === body && page.placeholderSource) return [translate('Text')]
  else if (kind === body || placeholder.type === undefined) return levels.map(level => translate(level))
  return [translate(prompts[kind] ?? 'Tap to add text')]
}

/**
 * Last key for each shape. Weak keys let removed shapes be collected.
 */
const shownLines = new WeakMap<Shape, string>()

/** Updates the prompts in empty placeholders. They are derived from the layout and are not part of the document. */
export function updatePlaceholderTexts(page: SlidePage, drawings: Iterable<GraphicObjectBase>): void {
  for (const drawing of drawings) {
    if (!(drawing instanceof Shape) || !drawing.textBody || !showsPrompt(drawing)) continue
    const lines = promptLines(page, drawing)
    // The fonts version is part of the key, so a prompt is also rebuilt when only the fonts have
    // changed.
    const text = [fontsVersion(), ...lines].join('\n')
    if (shownLines.get(drawing) === text) continue
    shownLines.set(drawing, text)
    drawing.textBody.prompt = createPrompt(drawing, lines)
    // The drawing may already have been laid out with its old prompt.
    drawing.staleParts |= Stale.Content
  }
}

function createPrompt({ textBody }: Shape, lines: readonly string[]): CShapeTextContent {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const content = new CShapeTextContent(textBody)
      // The index of a line is its text level: "Third level" has index 2 and gets `Lvl` 2, while
      // the first line keeps the default.
      const paragraphs = lines.map((line, level) => {
        const paragraph = content.createParagraph()
        paragraph.fill([createTextRun(line)])
        if (level > 0) paragraphFields.Lvl.set(paragraph, level)
        return paragraph
      })
      // Without lines, the content stays as constructed instead of being emptied.
      if (paragraphs.length === 0) return content
      // Whatever the new content already holds must go first, or it would stay beside the prompt's
      // paragraphs.
      content.takeOut(0, content.content.length)
      content.putIn(0, paragraphs)
      return content
    }),
  )
}
