import type { WrappedPdfiumModule } from '@embedpdf/pdfium'

declare global {
  /** Members of the WebAssembly module that are missing in the type declarations of its package. */
  interface EmscriptenModule {
    readonly wasmBinary: ArrayBuffer
    /** The whole memory of the WebAssembly module. Replaced when more memory is allocated. */
    readonly HEAPU8: Uint8Array<ArrayBuffer>
    /**
     * Functions that are called for every character. The wrappers in the package take longer than the functions
     * themselves.
     */
    readonly wasmExports: {
      readonly memory: WebAssembly.Memory
      readonly FPDFText_GetUnicode: (text: number, index: number) => number
      readonly FPDFText_GetLooseCharBox: (text: number, index: number, boxAt: number) => number
      readonly FPDFText_GetCharOrigin: (text: number, index: number, xAt: number, yAt: number) => number
      readonly FPDFText_GetMatrix: (text: number, index: number, matrixAt: number) => number
      readonly FPDFText_GetFontSize: (text: number, index: number) => number
      readonly FPDFText_GetTextObject: (text: number, index: number) => number
      readonly FPDFTextObj_GetFont: (textObject: number) => number
      readonly FPDFFont_GetAscent: (font: number, size: number, ascentAt: number) => number
    }
  }
}

/** Largest length of a text, in bytes. A longer one means that the file is damaged. */
const longestText = 1_000_000

/**
 * The memory of the WebAssembly module. What is allocated here must be freed explicitly. Views of the memory are valid
 * until the next call that can allocate some.
 */
export class ModuleHeap {
  private readonly module: WrappedPdfiumModule

  constructor(module: WrappedPdfiumModule) {
    this.module = module
  }

  private get bytes(): Uint8Array<ArrayBuffer> {
    return this.module.pdfium.HEAPU8
  }

  /** Returns the address of `size` new bytes, which must be released with `free`. */
  allocate(size: number): number {
    const at = this.module.pdfium.wasmExports.malloc(Math.max(size, 1))
    if (at === 0) throw new RangeError('There is no memory left for the file')
    return at
  }

  free(at: number): void {
    if (at !== 0) this.module.pdfium.wasmExports.free(at)
  }

  /** Calls `step` with the address of `size` bytes, which are zero and are freed afterwards. */
  using<Result>(size: number, step: (at: number) => Result): Result {
    const at = this.allocate(size)
    try {
      this.bytes.fill(0, at, at + size)
      return step(at)
    } finally {
      this.free(at)
    }
  }

  /** Copies data into newly allocated memory and returns its address, which must be released with `free`. */
  store(data: Uint8Array): number {
    const at = this.allocate(data.length)
    this.bytes.set(data, at)
    return at
  }

  copy(at: number, length: number): Uint8Array<ArrayBuffer> {
    return this.bytes.slice(at, at + length)
  }

  /** Fills `target` with the bytes at address `at`. */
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

  /**
   * Returns a text of unknown length. `read` writes the text to address `at` if `length` bytes are enough, and returns
   * its length in bytes, including the zero at the end.
   */
  readText(read: (at: number, length: number) => number, encoding: 'utf-8' | 'utf-16le'): string {
    const length = read(0, 0)
    const end = encoding === 'utf-8' ? 1 : 2
    if (!(length > end && length <= longestText)) return ''
    return this.using(length, at => {
      read(at, length)
      return new TextDecoder(encoding).decode(this.copy(at, length - end))
    })
  }

  /** Calls `step` with the address of a UTF-16 copy of the text, which ends with a zero. */
  usingText<Result>(text: string, step: (at: number) => Result): Result {
    return this.using(2 * (text.length + 1), at => {
      const units = new Uint16Array(this.bytes.buffer, at, text.length)
      for (let i = 0; i < text.length; i++) units[i] = text.charCodeAt(i)
      return step(at)
    })
  }
}
