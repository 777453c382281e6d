import { observer } from 'mobx-react-lite'
import { useServices } from '../../../common/mobile/services/services-context'
import { storeSlideDesign } from '../stores/slide-design'
import { enginePicture, PictureGrid } from './picture-grid'

interface LayoutGridProps {
  readonly chosen?: number | undefined
  /** Called with the index of the chosen layout in the current master. */
  readonly onChoose: (layout: number) => void
}

/** Grid of the layouts that a slide can have. */
export const LayoutGrid = observer(function LayoutGrid({ chosen, onChoose }: LayoutGridProps) {
  const { translation } = useServices()
  const pictures = storeSlideDesign.arrayLayouts.map(({ index, name, image, width, height }) => ({
    value: index,
    caption: name,
    // An empty canvas keeps the space of a picture that isn't drawn yet.
    picture: enginePicture(image) ?? <canvas width={width} height={height} />,
  }))
  return (
    <PictureGrid
      title={translation.t('View.Edit.textLayout')}
      pictures={pictures}
      chosen={chosen}
      onChoose={onChoose}
    />
  )
})
