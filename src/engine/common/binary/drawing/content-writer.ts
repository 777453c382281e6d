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
  /**
   * In 'clipboard' mode, pictures are written with their addresses, because another document doesn't know the picture
   * names of this one.
   */
  readonly mode?: 'file' | 'clipboard'
  /** Pictures whose data is stored in the document. */
  readonly media?: DocumentMedia
  /** Returns the data address of the picture that is written instead of another one, or undefined to keep that. */
  readonly otherPicture?: ((id: string) => string | undefined) | undefined
}

/** Writes the drawings of one file or one copied selection. The caller writes everything between them. */
export class DrawingContentWriter {
  private readonly pictures: WrittenPictureNames
  private readonly shared: SharedWriteState

  constructor({ mode = 'file', media, otherPicture, writeTextBox, nameTableStyle }: ContentWriterOptions = {}) {
    const isForClipboard = mode === 'clipboard'
    this.pictures = new WrittenPictureNames(media, isForClipboard, otherPicture)
    this.shared = {
      numbers: new DrawingNumbers(),
      paragraphs: new ParagraphWriter(),
      isForClipboard,
      writeTextBox,
      nameTableStyle,
    }
  }

  /** Writes a drawing that is embedded in a record of another format. */
  writeDrawing(stream: MemoryStream, drawing: GraphicObjectBase): void {
    this.write(stream, state => writeEmbeddedDrawing(state, drawing))
  }

  /** Writes a drawing in the form that slides, groups and the clipboard use. */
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

  /** Writes a table style. Tables in the file refer to it by `id`. */
  writeTableStyle(stream: MemoryStream, id: string, props: CWordStyleProps): void {
    this.write(stream, () => storedTableStyle.write(stream, { id, props }))
  }

  /** Returns the number by which other records refer to the drawing. */
  numberOf(drawing: GraphicObjectBase): number {
    return this.shared.numbers.numberOf(drawing)
  }

  /**
   * Makes pictures that are written to `stream` later, such as the bullets of a text, use the picture names of these
   * drawings.
   */
  nameIn(stream: MemoryStream): void {
    stream.pictures = this.pictures
  }

  /**
   * Returns the addresses of the pictures that the file must contain, by number. Must be called when all drawings are
   * written.
   */
  end(): ReadonlyMap<number, string> {
    return this.pictures.getMedia()
  }

  /** Runs `write` for a record that contains drawings, or parts of them, among other things. */
  write(stream: MemoryStream, write: (state: DrawingWriteState) => void): void {
    // Restored at the end, because drawings can contain others with their own picture names.
    const before = stream.pictures
    stream.pictures = this.pictures
    try {
      write({ ...this.shared, stream, writer: new DrawingBinaryWriter(stream) })
    } finally {
      stream.pictures = before
    }
  }
}
