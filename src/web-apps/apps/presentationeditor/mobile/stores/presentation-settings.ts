import { makeAutoObservable } from 'mobx'
import type { ListedColorScheme } from '../../../../../engine/slide/editor/design-commands'

/** Size of a slide, in mm. */
type SlideSize = readonly [width: number, height: number]

/** Largest difference between two proportions that count as equal. */
const tolerance = 0.001

/** Sizes and colour schemes that the settings offer for all slides. */
export class PresentationSettingsStore {
  slideSizes: readonly SlideSize[] = []
  currentPageSize: { readonly width: number; readonly height: number } | undefined = undefined
  /** Index of the offered size with the proportions of the slides. */
  slideSizeIndex: number | undefined = undefined
  allSchemes: readonly ListedColorScheme[] | undefined = undefined

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  initSlideSizes(sizes: readonly SlideSize[]): void {
    this.slideSizes = sizes
  }

  /** Selects the last offered size with the same proportions. If there is none, the index stays as it was. */
  changeSizeIndex(width: number, height: number): void {
    this.currentPageSize = { width, height }
    const proportion = height / width
    const index = this.slideSizes.findLastIndex(size => Math.abs(size[1] / size[0] - proportion) < tolerance)
    if (index >= 0) this.slideSizeIndex = index
  }

  addSchemes(schemes: readonly ListedColorScheme[]): void {
    this.allSchemes = schemes
  }
}

export const storePresentationSettings = new PresentationSettingsStore()
