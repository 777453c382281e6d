import { History, useHistory } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { registerThemeOwner } from '../../common/drawing/format/theme-refresh'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import { refresh } from '../model/actions'
import { CPresentation } from '../model/presentation'
import { setCurrentSlide } from '../model/current-page'

/** The command object of presentations: it holds the presentation. Its commands stand in files beside this one. */
export class PresentationEditor extends DocumentEditor {
  readonly kind = 'slide'
  /** The codec fills it, or puts another one in. */
  presentation: CPresentation
  history: History

  constructor() {
    super()
    this.presentation = this.createPresentation()
    registerThemeOwner(this.presentation)
    this.history = useHistory(new History(this.presentation))
  }

  /** An empty one. */
  createPresentation(): CPresentation {
    return objectRegistry.whileLoading(() => new CPresentation(this))
  }

  documentOpened(): void {
    const { presentation } = this
    registerThemeOwner(presentation)
    this.history = useHistory(new History(presentation))
    setCurrentSlide(presentation, 0)
    refresh(presentation)
  }

  /** Another slide, layout or master is current, or there are more or less of them. */
  currentPageChanged(): void {
    const { currentIndex, pages } = this.presentation
    this.raise('zyl_onCurrentPageChanged', currentIndex, pages.length)
  }

  areaResized(): void {}

  commitPendingInput(): void {}

  zyl_getDocumentHead(): string {
    return ''
  }

  protected refreshAfterUndoRedo(): void {
    refresh(this.presentation)
  }
}
