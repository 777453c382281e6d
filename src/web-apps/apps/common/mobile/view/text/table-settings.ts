import { makeAutoObservable } from 'mobx'
import type { TableStylePreview } from '../../../../../../engine/word/editor/table-style-preview'

/** How tables look in each of the document's styles. */
class TableSettingsStore {
  /** Empty until they are asked for. */
  defaultStyles: readonly TableStylePreview[] = []

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** There is one kind of previews. */
  setStyles(styles: readonly TableStylePreview[], _kind: 'default'): void {
    this.defaultStyles = styles
  }

  /** Another document has other styles. */
  reset(): void {
    this.defaultStyles = []
  }
}

export const storeTableSettings = new TableSettingsStore()
