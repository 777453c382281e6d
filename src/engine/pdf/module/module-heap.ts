import type { WrappedPdfiumModule } from '@embedpdf/pdfium'

declare global {
  /** What the module's own types leave out. */
  interface EmscriptenModule {
    readonly wasmBinary: ArrayBuffer
    /** Its whole memory, until more is allocated. */
    readonly HEAPU8: Uint8Array<ArrayBuffer>
    /** What is asked for each letter: the package's own ways to these take longer than the answers. */
    readonly wasmExports: {
      readonly FPDFText_GetUnicode: (text: number, index: number) => number
      readonly FPDFText_GetLooseCharBox: (text: number, index: number, boxAt: number) => number
    }
  }
}

/** In bytes; a text that is longer is damaged. */
const longestText = 1_000_000

/** The memory of the module, which nobody else frees. Views of it are good until the next call that can allocate. */
export class ModuleHeap {
  private readonly module: WrappedPdfiumModule

  constructor(module: WrappedPdfiumModule) {
    this.module = module
  }

  private get bytes(): Uint8Array<ArrayBuffer> {
    return this.module.pdfium.HEAPU8
  }

  /** To be given to `free`. */
  allocate(size: number): number {
    const at = this.module.pdfium.wasmExports.malloc(Math.max(size, 1))
    if (at === 0) throw new Error('There is no memory left for the file')
    return at
  }

  free(at: number): void {
    if (at !== 0) this.module.pdfium.wasmExports.free(at)
  }

  /** Runs a step with so many bytes of memory. */
  using<Result>(size: number, step: (at: number) => Result): Result {
    const at = this.allocate(size)
    try {
      this.bytes.fill(0, at, at + size)
      return step(at)
    } finally {
      this.free(at)
    }
  }

  store(data: Uint8Array): number {
    const at = this.allocate(data.length)
    this.bytes.set(data, at)
    return at
  }

  copy(at: number, length: number): Uint8Array<ArrayBuffer> {
    return this.bytes.slice(at, at + length)
  }

  /** Fills the target with what stands there. */
  copyTo(target: Uint8ClampedArray, at: number): void {
    target.set(this.bytes.subarray(at, at + target.length))
  }

  floats(at: number, count: number): Float32Array {
    return new Float32Array(this.bytes.buffer, at, count)
  }

  doubles(at: number, count: number): Float64Array {
    return new Float64Array(this.bytes.buffer, at, count)
  }

  ints(at: number, count: number): Int32Array {
    return new Int32Array(this.bytes.buffer, at, count)
  }

  /** `read` writes the text to a place, as far as there is room, and answers how many bytes it has with the zero behind it. */
  readText(read: (at: number, length: number) => number, encoding: 'utf-8' | 'utf-16le'): string {
    const length = read(0, 0)
    const end = encoding === 'utf-8' ? 1 : 2
    if (!(length > end && length <= longestText)) return ''
    return this.using(length, at => {
      read(at, length)
      return new TextDecoder(encoding).decode(this.copy(at, length - end))
    })
  }

  /** Hands over a text in UTF-16. */
  usingText<Result>(text: string, step: (at: number) => Result): Result {
    return this.using(2 * (text.length + 1), at => {
      const units = new Uint16Array(this.bytes.buffer, at, text.length)
      for (let i = 0; i < text.length; i++) units[i] = text.charCodeAt(i)
      return step(at)
    })
  }
}
