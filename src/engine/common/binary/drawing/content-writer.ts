import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import type { CDrawingTheme } from '../../drawing/format/theme'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { CWordStyleProps } from '../../../word/text/styles/style-props'
import type { DocumentMedia } from './document-media'
import { DrawingNumbers } from './drawing-ids'
import { writeDrawingObject } from './drawing-objects'
import type { DrawingWriteState, SharedWriteState } from './drawing-states'
import { writeEmbeddedDrawing } from './embedded-drawings'
import { WrittenPictureNames } from './image-references'
import { ParagraphWriter } from './run-texts'
import { storedTableStyle } from './table-style-records'
import { writeTextBody } from './text-bodies'
import { storedTextProps } from './text-records'
import { storedTheme } from './theme-records'

export interface ContentWriterOptions extends Partial<Pick<SharedWriteState, 'writeTextBox' | 'nameTableStyle'>> {
  /** Copied drawings go into another document, which does not know this one's pictures by name. */
  readonly mode?: 'file' | 'clipboard'
  /** The pictures that stand in the document. */
  readonly media?: DocumentMedia
}

/** Writes the drawings of one file, or of one copied selection. What stands in between is the caller's. */
export class DrawingContentWriter {
  private readonly pictures: WrittenPictureNames
  private readonly shared: SharedWriteState

  constructor({ mode = 'file', media, writeTextBox, nameTableStyle }: ContentWriterOptions = {}) {
    const isForClipboard = mode === 'clipboard'
    this.pictures = new WrittenPictureNames(media, isForClipboard)
    this.shared = {
      numbers: new DrawingNumbers(),
      paragraphs: new ParagraphWriter(),
      isForClipboard,
      writeTextBox,
      nameTableStyle,
    }
  }

  /** A drawing inside another format's record. */
  writeDrawing(stream: MemoryStream, drawing: GraphicObjectBase): void {
    this.write(stream, state => writeEmbeddedDrawing(state, drawing))
  }

  /** A drawing as slides, groups and the clipboard have it. */
  writeDrawingObject(stream: MemoryStream, drawing: GraphicObjectBase): void {
    this.write(stream, state => writeDrawingObject(state, drawing))
  }

  writeTextBody(stream: MemoryStream, body: CShapeTextBody): void {
    this.write(stream, state => writeTextBody(state, body))
  }

  writeParagraph(stream: MemoryStream, paragraph: CParagraph): void {
    this.write(stream, state => state.paragraphs.write(stream, paragraph))
  }

  writeRunProps(stream: MemoryStream, props: Readonly<CRunProps>): void {
    this.write(stream, () => storedTextProps.write(stream, props))
  }

  writeTheme(stream: MemoryStream, theme: CDrawingTheme): void {
    this.write(stream, () => storedTheme.write(stream, theme.props))
  }

  /** A table style under the id that the file's tables have for it. */
  writeTableStyle(stream: MemoryStream, id: string, props: CWordStyleProps): void {
    this.write(stream, () => storedTableStyle.write(stream, { id, props }))
  }

  /** By which other records name the drawing. */
  numberOf(drawing: GraphicObjectBase): number {
    return this.shared.numbers.numberOf(drawing)
  }

  /** From now on, whatever the stream gets names its pictures as these drawings do, such as the bullets of a text. */
  nameIn(stream: MemoryStream): void {
    stream.pictures = this.pictures
  }

  /** The pictures that the file has to have now that all drawings are written: their addresses by their numbers. */
  end(): ReadonlyMap<number, string> {
    return this.pictures.getMedia()
  }

  /** Runs a step for a record that has drawings, or parts of them, among other things. */
  write(stream: MemoryStream, write: (state: DrawingWriteState) => void): void {
    // Drawings can hold others, whose names of pictures are their own.
    const before = stream.pictures
    stream.pictures = this.pictures
    try {
      write({ ...this.shared, stream, writer: new DrawingBinaryWriter(stream) })
    } finally {
      stream.pictures = before
    }
  }
}
