import { FontData, ModuleFace } from './font-engine/font-module'

/** The bytes of a font file with the faces that were opened from it. */
export class FontStream {
  private readonly data: FontData
  private readonly faces = new Map<number, ModuleFace | undefined>()

  private constructor(data: FontData) {
    this.data = data
  }

  /** Undefined when the bytes are no font. */
  static open(bytes: Uint8Array): FontStream | undefined {
    const stream = new FontStream(new FontData(bytes))
    return stream.face(0) && stream
  }

  /** Undefined when the file has no face of that index. */
  face(index: number): ModuleFace | undefined {
    if (!this.faces.has(index)) this.faces.set(index, ModuleFace.open(this.data, index))
    return this.faces.get(index)
  }
}
