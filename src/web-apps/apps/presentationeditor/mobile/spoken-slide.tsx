import { observer } from 'mobx-react-lite'
import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'
import { useServices } from '../../common/mobile/services/services-context'
import { SpokenText } from '../../common/mobile/ui/spoken-text'
import { FollowedSelection } from '../../common/mobile/view/text/selection-format'

export const storeSpokenSlide = new FollowedSelection<PresentationEditor, string>(editor => editor.zyl_getSpokenSlide())

/** Tells screen readers what is on the current slide, because the slide is only a picture. */
export const SpokenSlide = observer(function SpokenSlide() {
  const { translation } = useServices()
  const slide = storeSpokenSlide.format
  return <SpokenText text={slide ? `${translation.t('View.Add.textSlide')} ${slide}` : ''} />
})
