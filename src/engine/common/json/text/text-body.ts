/*
 * Converts the text of a shape, which consists of the properties of its frame, its list levels and
 * its content. A missing body is written as undefined, and anything but an object is read as
 * undefined.
 */
import type { PlainObject } from '../../base/records/records'
import { CShapeTextBody, CShapeTextBodyProps } from '../../drawing/shape-text/shape-text-body'
import { isObject } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { bodyPr, lstStyle } from './body-props'
import { readDrawingContent, writeContent } from './content'

/** Writes the text of a shape on a sheet or slide, of a chart title or of a diagram. */
export function writeTextBody(writer: CJsonWriter, body: CShapeTextBody | undefined): PlainObject | undefined {
  if (!body) return undefined
  const { bodyPr: frame, lstStyle: levels, content } = body.props
  return {
    bodyPr: bodyPr.toPlain(frame),
    lstStyle: levels && lstStyle.toPlain(levels),
    content: content && writeContent(writer, content.content),
    type: 'txBody',
  }
}

export function readTextBody(reader: CJsonReader, plain: unknown): CShapeTextBody | undefined {
  if (!isObject(plain)) return undefined
  return reader.run(() => {
    // Only members that can be read replace the defaults of the new properties. The content is
    // read from the whole object, but only if it has a `content` member.
    const props = new CShapeTextBodyProps({ lstStyle: lstStyle.fromPlain(plain.lstStyle) })
    props.bodyPr = bodyPr.fromPlain(plain.bodyPr) ?? props.bodyPr
    if (plain.content) props.content = readDrawingContent(reader, plain)
    return new CShapeTextBody(props)
  })
}
