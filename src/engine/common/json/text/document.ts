import type { PlainObject } from '../../base/records/records'
import type { CDrawingTheme } from '../../drawing/format/theme'
import { CBlockContainer } from '../../../word/blocks/block-container'
import type { Document } from '../../../word/document/document'
import type { CSectionProps } from '../../../word/sections/section-props'
import type { BlockElement } from '../../../word/text/block-element'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
// These modules register the JSON formats of objects in texts.
import '../charts/chart-space'
import '../smart-art/smart-art'
import '../drawings'
import { isObject } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readTheme, writeTheme } from '../theme'
import { readContent, readInto, writeContent } from './content'
import { readNumbering, writeNumbering } from './numbering'
import { readParagraphProps, readRunProps, writeParagraphProps, writeRunProps } from './run-and-paragraph-props'
import { readSectPr, writeSectPr } from './section'
import { readStyleTable, writeStyleTable } from './styles'

/** Whether the lists and styles of a text are written with it, so that it looks the same in other documents. */
interface WithText {
  readonly numbering?: boolean
  readonly styles?: boolean
}

interface WithDocument extends WithText {
  /** Whether the default text properties of the document are written. */
  readonly textPr?: boolean
  /** Whether the default paragraph properties of the document are written. */
  readonly paraPr?: boolean
  readonly theme?: boolean
  /** Whether the last section of the document is written. */
  readonly sectPr?: boolean
}

/** Writes a part of a text, such as the selection. */
export function writeText(
  writer: CJsonWriter,
  elements: readonly BlockElement[],
  { numbering, styles }: WithText = {},
  isWhole = false,
): PlainObject {
  const content = writeContent(writer, elements, isWhole)
  const named = numbering || styles ? writeNamed(writer) : undefined
  return {
    type: 'document',
    content,
    numbering: numbering ? named?.numbering : undefined,
    styles: styles ? named?.styles : undefined,
  }
}

/** Writes styles and lists. They can refer to each other, so this is repeated until no new ones are found. */
function writeNamed(writer: CJsonWriter): { readonly styles?: PlainObject; readonly numbering?: PlainObject } {
  const { styleTable, lists } = writer
  for (;;) {
    const count = styleTable.size + lists.size
    const named = { styles: writeStyleTable(writer), numbering: writeNumbering(writer) }
    if (styleTable.size + lists.size === count) return named
  }
}

export function writeDocument(writer: CJsonWriter, document: Document, options: WithDocument = {}): PlainObject {
  const { styles, theme, lastSection, content } = document
  const context = { writeText: (elements: readonly BlockElement[]) => writeContent(writer, elements) }
  return {
    type: 'document',
    textPr: options.textPr ? (writeRunProps(writer, styles.props.TextPr) ?? {}) : undefined,
    paraPr: options.paraPr ? (writeParagraphProps(writer, styles.props.ParaPr) ?? {}) : undefined,
    theme: options.theme ? writeTheme(writer, theme) : undefined,
    sectPr: options.sectPr ? writeSectPr(writer, lastSection, context) : undefined,
    ...writeText(writer, content, options, true),
  }
}

export interface ReadDocument {
  readonly content: readonly BlockElement[]
  readonly textPr: Readonly<CRunProps> | undefined
  readonly paraPr: Readonly<CParagraphProps> | undefined
  readonly theme: CDrawingTheme | undefined
  readonly section: CSectionProps | undefined
}

/**
 * Returns the container for which new elements are created, although they aren't part of it yet. This is the open text
 * document, or an empty container for the text of drawings if there is no such document.
 */
export function containerFor({ document }: CJsonReader): CBlockContainer {
  return document ?? new CBlockContainer(undefined, { presentation: true })
}

/** Reads a document. Styles and lists are read before the content, which refers to them. */
export function readDocument(reader: CJsonReader, plain: unknown): ReadDocument {
  const { styles, numbering, textPr, paraPr, theme, sectPr, content } = isObject(plain) ? plain : {}
  return reader.run(() => {
    readStyleTable(reader, styles)
    readNumbering(reader, numbering)
    const readText = (plainContent: unknown, container: CBlockContainer): void =>
      readInto(reader, plainContent, container)
    return {
      textPr: readRunProps(reader, textPr),
      paraPr: readParagraphProps(reader, paraPr),
      theme: theme === undefined ? undefined : readTheme(reader, theme),
      section: isObject(sectPr) && reader.document ? readSectPr(reader, sectPr, { readText }) : undefined,
      content: readContent(reader, content, containerFor(reader)),
    }
  })
}
