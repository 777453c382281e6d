import { useEffect, useState } from 'react'
import { galleryLayouts } from '../../../../../../engine/common/SmartArts/gallery/definitions'
import { paintLayout } from '../../../../../../engine/common/SmartArts/gallery/previews'
import { useServices } from '../../services/services-context'
import './smart-art-gallery.css'

/** Width and height of a picture, in pixels. */
const pictureSize = 88

/** Gallery with pictures of all diagram layouts. They are painted one by one, so that nothing has to wait for them. */
export function SmartArtGallery({ onChoose }: { readonly onChoose: (id: number) => void }) {
  const { translation } = useServices()
  const [pictures, setPictures] = useState<readonly string[]>([])
  const count = pictures.length
  useEffect(() => {
    if (count >= galleryLayouts.length) return undefined
    const timer = setTimeout(() => setPictures(painted => [...painted, paintLayout(count, pictureSize)]))
    return () => clearTimeout(timer)
  }, [count])
  return (
    <div className="smart-art-gallery" role="group" aria-label={translation.t('Diagrams.textDiagram')}>
      {galleryLayouts.map(({ name }, id) => (
        <button key={name} type="button" onClick={() => onChoose(id)}>
          <img src={pictures[id]} alt="" width={pictureSize} height={pictureSize} />
          <span>{translation.t(`Diagrams.${name}`)}</span>
        </button>
      ))}
    </div>
  )
}
