/** Largest memory of the WebAssembly module, in bytes. Phones close a web page that uses much more. */
const mostMemory = 512 * 1024 * 1024
const bytesPerPage = 64 * 1024

/**
 * Keeps the memory of the WebAssembly module below a limit. Small files can contain pages that would need gigabytes.
 * The module gives up such a page when it gets no more memory.
 */
export function limitMemory(memory: WebAssembly.Memory): void {
  const grow = memory.grow.bind(memory)
  memory.grow = pages => {
    if (memory.buffer.byteLength + pages * bytesPerPage > mostMemory) throw new RangeError('The page is too large')
    return grow(pages)
  }
}
