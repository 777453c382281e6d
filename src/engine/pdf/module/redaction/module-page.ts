import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { OpenedModule } from '../changed-file'
import { type Box, overlaps } from './mark-boxes'
import type { ModuleHeap } from '../module-heap'
import { Label } from './paint-labels'

/** Numbers that the WebAssembly module uses for the types of page objects. */
export const PageObject = { Text: 1, Path: 2, Image: 3, Form: 5 } as const

/** Size of a transformation matrix in the WebAssembly module's memory, in bytes. */
export const matrixSize = 24

/** Size of a quad in the WebAssembly module's memory, in bytes. */
const quadSize = 32

const ownLabels: ReadonlySet<string> = new Set(Object.values(Label))

/** The objects of a page that is loaded in the WebAssembly module. Each object is identified by a number. */
export class ModulePage {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
  readonly file: number
  readonly page: number

  constructor({ module, heap }: OpenedModule, file: number, page: number) {
    this.module = module
    this.heap = heap
    this.file = file
    this.page = page
  }

  get objects(): readonly number[] {
    const { module, page } = this
    return Array.from({ length: module.FPDFPage_CountObjects(page) }, (_, index) =>
      module.FPDFPage_GetObject(page, index),
    )
  }

  /** Whether an object has this type, which is one of `PageObject`. */
  isOf(type: number, object: number): boolean {
    return this.module.FPDFPageObj_GetType(object) === type
  }

  boundsOf(object: number): Box | undefined {
    const { module, heap } = this
    return heap.using(16, at => {
      if (!module.FPDFPageObj_GetBounds(object, at, at + 4, at + 8, at + 12)) return undefined
      const [left = 0, bottom = 0, right = 0, top = 0] = heap.floats(at, 4)
      return { left, top, right, bottom }
    })
  }

  isUnder(boxes: readonly Box[], object: number): boolean {
    const bounds = this.boundsOf(object)
    return bounds !== undefined && boxes.some(box => overlaps(box, bounds))
  }

  /** Calls `step` while the given objects are neither drawn nor changed by the WebAssembly module. */
  whileInactive<Result>(objects: readonly number[], step: () => Result): Result {
    const { module, heap } = this
    const active = heap.using(4, at =>
      objects.filter(object => module.FPDFPageObj_GetIsActive(object, at) && heap.ints(at, 1)[0] !== 0),
    )
    for (const object of active) module.FPDFPageObj_SetIsActive(object, false)
    try {
      return step()
    } finally {
      for (const object of active) module.FPDFPageObj_SetIsActive(object, true)
    }
  }

  /** Removes letters that touch the boxes, pixels inside them, and paths that are completely inside. */
  redact(boxes: readonly Box[]): void {
    const { module, heap, page } = this
    if (boxes.length === 0) return
    heap.using(boxes.length * quadSize, at => {
      boxes.forEach(({ left, top, right, bottom }, index) =>
        heap.floats(at + index * quadSize, 8).set([left, top, right, top, left, bottom, right, bottom]),
      )
      // The call returns false if there is nothing to remove, which isn't an error.
      module.EPDFText_RedactInQuads(page, at, boxes.length, true, false)
    })
  }

  /** Returns the labels that `preparePage` has given to an object, with the number of the mark that contains each. */
  labelsOf(object: number): ReadonlyMap<string, number> {
    const { module } = this
    const labels = new Map<string, number>()
    for (let index = 0; index < module.FPDFPageObj_CountMarks(object); index++) {
      const mark = module.FPDFPageObj_GetMark(object, index)
      const name = this.readText((...buffer) => module.FPDFPageObjMark_GetName(mark, ...buffer))
      if (ownLabels.has(name)) labels.set(name, mark)
    }
    return labels
  }

  /** Returns a text. `read` writes it to the address `at`, and the length it needs to `neededAt`. */
  readText(read: (at: number, length: number, neededAt: number) => boolean): string {
    const { heap } = this
    const readTo = (at: number, length: number): number =>
      heap.using(4, neededAt => {
        read(at, length, neededAt)
        return heap.ints(neededAt, 1)[0] ?? 0
      })
    return heap.readText(readTo, 'utf-16le')
  }
}
