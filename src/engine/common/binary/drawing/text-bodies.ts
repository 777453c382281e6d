/** The binary form of the text in shapes. */
import { runWithoutHistory } from '../../base/history/run-without-history'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { objectRegistry } from '../../base/object-registry'
import { CShapeTextBody, CShapeTextBodyProps } from '../../drawing/shape-text/shape-text-body'
import { CShapeTextContent } from '../../drawing/shape-text/shape-text-content'
import { writeUnread } from '../../base/records/forms'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { readKnownChildren } from './object-children'
import { storedBodyProps } from './text-body-records'
import { storedListStyle } from './text-records'

/**
 * Record types of the children of a text body, used for both writing and reading.
 */
const child = { BodyProps: 0, ListStyle: 1, Paragraphs: 2 } as const

/**
 * Writes the known children, then the records that `readTextBody` didn't know and kept in the
 * properties, so they survive opening and saving. Only paragraphs are written from the content;
 * other elements are filtered out.
 */
export function writeTextBody({ writer, stream, paragraphs }: DrawingWriteState, { props }: CShapeTextBody): void {
  const { bodyPr, lstStyle, content } = props
  writer.writeChild(child.BodyProps, bodyPr, () => storedBodyProps.write(stream, bodyPr))
  writer.writeChild(child.ListStyle, lstStyle, style => storedListStyle.write(stream, style))
  if (content) {
    writer.writeArray(child.Paragraphs, content.content.filter(isParagraph), paragraph =>
      paragraphs.write(stream, paragraph),
    )
  }
  writeUnread(stream, props)
}

/** Reads a text body up to the end of the stream. */
export function readTextBody(state: DrawingReadState): CShapeTextBody {
  const { stream } = state
  const props = new CShapeTextBodyProps()
  // The callback returns false for a type it doesn't know. Such records are collected in `unread`
  // and attached to the properties below.
  const unread = readKnownChildren(state, type => {
    if (type === child.BodyProps) props.bodyPr = storedBodyProps.read(stream, stream.readUInt32())
    else if (type === child.ListStyle) props.lstStyle = storedListStyle.read(stream, stream.readUInt32())
    else if (type === child.Paragraphs) {
      // A text with a given id doesn't start with the empty paragraph of new texts.
      const text = new CShapeTextContent(undefined, { id: objectRegistry.newId() })
      const textParagraphs = readParagraphs(state, () => text.createParagraph())
      // A text needs at least one paragraph, so an empty array gives one empty paragraph. If the
      // record is missing altogether, `content` isn't set here.
      text.putIn(0, textParagraphs.length > 0 ? textParagraphs : [text.createParagraph()])
      props.content = text
    } else return false
    return true
  })
  unread.addTo(props)
  return runWithoutHistory(() => new CShapeTextBody(props))
}

/** Reads an array of paragraphs, beginning with its length. `create` returns a new paragraph. */
export function readParagraphs(state: DrawingReadState, create: () => CParagraph): readonly CParagraph[] {
  // Each paragraph has its own length, which keeps the reading of one paragraph from running into
  // the next. `create` is called once for each entry, so the caller decides which content the
  // paragraphs are made for. Table cells use this too.
  const { stream, reader, paragraphs } = state
  return reader.readArray(() => {
    const paragraph = create()
    stream.readWithin(stream.readUInt32(), () => paragraphs.read(stream, paragraph))
    return paragraph
  })
}
