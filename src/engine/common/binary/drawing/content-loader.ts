import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { DrawingBinaryReader } from '../../base/records/attribute-block-records'
import type { CThemeProps } from '../../drawing/format/theme'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { CRunProps } from '../../../word/text/props/run-props'
import { tieConnectors } from './connector-ends'
import type { DocumentMedia } from './document-media'
import { DrawingNumbers, scopeOf } from './drawing-ids'
import { readDrawingObject } from './drawing-objects'
import type { DrawingReadState, SharedReadState } from './drawing-states'
import { readEmbeddedDrawing } from './embedded-drawings'
import { ReadPictureNames } from './image-references'
import { ParagraphReader } from './run-texts'
import { storedTableStyle, type NamedTableStyle } from './table-style-records'
import { readTextBody } from './text-bodies'
import { storedTheme } from './theme-records'

export interface ContentLoaderOptions extends Partial<
  Pick<SharedReadState, 'isDocument' | 'readTextBox' | 'findTableStyle'>
> {
  /** Pictures whose data is stored in the document. */
  readonly media?: DocumentMedia
}

/**
 * Reads the drawings of one file or one copied selection. A drawing that is pasted while a document is being read needs
 * its own loader, which keeps numbers and pictures apart. Damaged drawings are read as far as possible.
 */
export class DrawingContentLoader {
  private readonly shared: SharedReadState

  constructor({ isDocument = false, media, readTextBox, findTableStyle }: ContentLoaderOptions = {}) {
    this.shared = {
      numbers: new DrawingNumbers(),
      paragraphs: new ParagraphReader(),
      pictures: new ReadPictureNames(media),
      ties: [],
      isDocument,
      readTextBox,
      findTableStyle,
    }
  }

  /** Reads a drawing that is embedded in a record of another format. The record has `length` bytes. */
  readDrawing(stream: BinaryStreamReader, length: number, parent?: DrawingParent): GraphicObjectBase | undefined {
    return this.read(stream, length, parent, readEmbeddedDrawing)
  }

  /** Reads a drawing in the form that slides, groups and the clipboard use. */
  readDrawingObject(stream: BinaryStreamReader, length: number, parent?: DrawingParent): GraphicObjectBase | undefined {
    return this.read(stream, length, parent, readDrawingObject)
  }

  readTextBody(stream: BinaryStreamReader, length: number): CShapeTextBody | undefined {
    return this.read(stream, length, undefined, readTextBody)
  }

  /** Reads a paragraph into `paragraph`, which must be new. */
  readParagraph(stream: BinaryStreamReader, length: number, paragraph: CParagraph): void {
    this.read(stream, length, undefined, state => state.paragraphs.read(stream, paragraph))
  }

  readRunProps(stream: BinaryStreamReader, length: number): Readonly<CRunProps> | undefined {
    return this.read(stream, length, undefined, state => state.paragraphs.readRunProps(stream, stream.bytesLeft))
  }

  /** Returns the contents of a theme, or undefined if the record is empty. */
  readTheme(stream: BinaryStreamReader, length: number): CThemeProps | undefined {
    return this.read(stream, length, undefined, () => storedTheme.read(stream))
  }

  readTableStyle(stream: BinaryStreamReader, length: number): NamedTableStyle | undefined {
    return this.read(stream, length, undefined, () => storedTableStyle.read(stream))
  }

  /**
   * Returns the drawing with that number in the sheet, slide or document of `parent`, or undefined if there is none.
   */
  findDrawing(number: number, parent: DrawingParent | undefined): GraphicObjectBase | undefined {
    return this.shared.numbers.find(number, scopeOf(parent))
  }

  /**
   * Makes pictures that are read from `stream` later, such as the bullets of a text, use the picture names of these
   * drawings.
   */
  nameIn(stream: BinaryStreamReader): void {
    stream.pictures = this.shared.pictures
  }

  /** Keeps all pictures of the document, because a part that was not read may use any of them. */
  keepAllPictures(): void {
    this.shared.pictures.keepAll()
  }

  /**
   * Attaches the connectors and returns the ids of all pictures that were found. Must be called when all drawings are
   * read.
   */
  end(): ReadonlySet<string> {
    tieConnectors(this.shared)
    this.shared.pictures.finish()
    return this.shared.pictures.met
  }

  /** Runs `read` for a record of `length` bytes that contains drawings, or parts of them, among other things. */
  read<Result>(
    stream: BinaryStreamReader,
    length: number,
    parent: DrawingParent | undefined,
    read: (state: DrawingReadState) => Result,
  ): Result | undefined {
    const before = stream.pictures
    stream.pictures = this.shared.pictures
    try {
      const state = { ...this.shared, stream, reader: new DrawingBinaryReader(stream), parent, depth: 0 }
      return stream.readWithin(length, () => runWithoutHistory(() => read(state)))
    } finally {
      stream.pictures = before
    }
  }
}
