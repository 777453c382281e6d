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
  /** The pictures that stand in the document. */
  readonly media?: DocumentMedia
}

/**
 * Reads the drawings of one file, or of one copied selection. A pasted drawing has a loader of its own while a document is
 * read, and both keep their numbers and pictures apart. Damaged drawings give what was read of them.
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

  /** A drawing inside another format's record, which has `length` bytes for it. */
  readDrawing(stream: BinaryStreamReader, length: number, parent?: DrawingParent): GraphicObjectBase | undefined {
    return this.read(stream, length, parent, readEmbeddedDrawing)
  }

  /** A drawing as slides, groups and the clipboard have it. */
  readDrawingObject(stream: BinaryStreamReader, length: number, parent?: DrawingParent): GraphicObjectBase | undefined {
    return this.read(stream, length, parent, readDrawingObject)
  }

  readTextBody(stream: BinaryStreamReader, length: number): CShapeTextBody | undefined {
    return this.read(stream, length, undefined, readTextBody)
  }

  /** Fills a new paragraph. */
  readParagraph(stream: BinaryStreamReader, length: number, paragraph: CParagraph): void {
    this.read(stream, length, undefined, state => state.paragraphs.read(stream, paragraph))
  }

  readRunProps(stream: BinaryStreamReader, length: number): Readonly<CRunProps> | undefined {
    return this.read(stream, length, undefined, state => state.paragraphs.readRunProps(stream, stream.left))
  }

  /** What the theme holds; undefined when the record is empty. */
  readTheme(stream: BinaryStreamReader, length: number): CThemeProps | undefined {
    return this.read(stream, length, undefined, () => storedTheme.read(stream))
  }

  readTableStyle(stream: BinaryStreamReader, length: number): NamedTableStyle | undefined {
    return this.read(stream, length, undefined, () => storedTableStyle.read(stream))
  }

  /** The drawing with that number in its sheet, slide or document. */
  findDrawing(number: number, parent: DrawingParent | undefined): GraphicObjectBase | undefined {
    return this.shared.numbers.find(number, scopeOf(parent))
  }

  /** From now on, whatever is read from the stream has its pictures as these drawings do, such as the bullets of a text. */
  nameIn(stream: BinaryStreamReader): void {
    stream.pictures = this.shared.pictures
  }

  /** Something of the document was not read, and may name any of its pictures. */
  keepAllPictures(): void {
    this.shared.pictures.keepAll()
  }

  /** Ties the connectors, now that all drawings are there, and answers the ids of all pictures that were met. */
  end(): ReadonlySet<string> {
    tieConnectors(this.shared)
    this.shared.pictures.finish()
    return this.shared.pictures.met
  }

  /** Runs a step for a record of `length` bytes that has drawings, or parts of them, among other things. */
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
