import { findInstalledFont } from '../../common/libfont/selection/installed-fonts'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { compiledProps, compiledRunProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { readableItemsOf } from '../text/paragraph/paragraph-content'
import { textOfItem } from '../text/paragraph/paragraph-text'
import { VertAlign } from '../text/props/run-props'
import type { CTextRun } from '../text/run/text-run'

/** Text formatting that Markdown and HTML can express. */
export interface TextLook {
  readonly isBold: boolean
  readonly isItalic: boolean
  readonly isStruck: boolean
  readonly isCode: boolean
  readonly script: 'sub' | 'sup' | undefined
}

/** Text with the same formatting throughout. */
export interface TextStretch {
  readonly text: string
  readonly look: TextLook
}

const plain: TextLook = { isBold: false, isItalic: false, isStruck: false, isCode: false, script: undefined }
const onlyText = { paragraphSeparator: '', cellSeparator: '', rowSeparator: '', lineBreakText: '\n', tabText: '\t' }

function lookOf(run: CTextRun): TextLook {
  const { Bold, Italic, Strikeout, DStrikeout, VertAlign: alignment, RFonts, FontFamily } = compiledRunProps(run)
  const font = RFonts.Latin?.Name ?? FontFamily?.Name ?? ''
  return {
    isBold: Bold === true,
    isItalic: Italic === true,
    isStruck: Strikeout === true || DStrikeout === true,
    isCode: findInstalledFont(font)?.fixedPitch === true,
    script: alignment === VertAlign.SubScript ? 'sub' : alignment === VertAlign.SuperScript ? 'sup' : undefined,
  }
}

const isSame = (a: TextLook, b: TextLook): boolean =>
  a.isBold === b.isBold &&
  a.isItalic === b.isItalic &&
  a.isStruck === b.isStruck &&
  a.isCode === b.isCode &&
  a.script === b.script

/**
 * Returns the text of a paragraph, with one stretch for adjacent runs of the same formatting. Text that is marked as
 * removed is left out.
 */
export function stretchesOf(paragraph: CParagraph): readonly TextStretch[] {
  return stretchesIn(readableItemsOf(paragraph))
}

/**
 * Returns the text of a paragraph, without bold and italic formatting that comes from its style. Used for kinds of
 * paragraphs that imply this formatting, such as headings.
 */
export function stretchesBesideStyle(paragraph: CParagraph): readonly TextStretch[] {
  const { Bold, Italic } = compiledProps(paragraph).TextPr
  return stretchesIn(readableItemsOf(paragraph), { isBold: Bold === true, isItalic: Italic === true })
}

export function stretchesIn(
  items: Iterable<ParagraphItem>,
  usual: Pick<TextLook, 'isBold' | 'isItalic'> = plain,
): readonly TextStretch[] {
  const stretches: TextStretch[] = []
  for (const item of items) {
    const isRun = isTextRun(item)
    const text = textOfItem(item, onlyText)
    if (text === '') continue
    const itemLook = isRun ? lookOf(item) : plain
    const look = {
      ...itemLook,
      isBold: itemLook.isBold && !usual.isBold,
      isItalic: itemLook.isItalic && !usual.isItalic,
    }
    const last = stretches.at(-1)
    if (last && isSame(last.look, look)) stretches[stretches.length - 1] = { text: last.text + text, look }
    else stretches.push({ text, look })
  }
  return stretches
}
