import type { CTocFieldSettings } from '../../text/fields/toc-instruction'
import type { TabLeader } from '../../text/props/tab-stops'
import type { c_oZylTOCStylesType } from '../../text/styles/contents-styles'

/** Settings of a table of contents or of figures, as chosen in the interface. */
export class CTableOfContentsPr {
  styles: CTocFieldSettings['styles'] = []
  /** First heading level, from 1 to 9. */
  outlineStart = 1
  /** Last heading level, from 1 to 9. */
  outlineEnd = 9
  hyperlink = true
  showPageNumbers = true
  rightAlignTab = true
  tabLeader: TabLeader | undefined = undefined
  /** Appearance of the entries. Undefined leaves their styles unchanged. */
  stylesType: c_oZylTOCStylesType | undefined = undefined
  /** Label of the captions in a table of figures, such as "Table". */
  captionLabel: string | undefined = undefined
  includesLabelAndNumber = true

  put_OutlineRange(from: number, to: number): void {
    this.outlineStart = from
    this.outlineEnd = to
  }

  put_Hyperlink(isOn: boolean): void {
    this.hyperlink = isOn
  }

  put_ShowPageNumbers(isOn: boolean): void {
    this.showPageNumbers = isOn
  }

  put_RightAlignTab(isOn: boolean): void {
    this.rightAlignTab = isOn
  }

  put_TabLeader(leader: TabLeader): void {
    this.tabLeader = leader
  }

  put_StylesType(kind: c_oZylTOCStylesType): void {
    this.stylesType = kind
  }
}
