import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { TableStylePreview } from '../../../../../../engine/word/editor/table-style-preview'
import { useServices } from '../../services/services-context'
import { textEditorOf } from './text-editor'
import { storeTableSettings } from './table-settings'
import './table-styles.css'

interface TableStylesProps {
  readonly title: string
  /** Name of the chosen style. */
  readonly value: string | undefined
  readonly onChange: (name: string) => void
}

/** Delay before the pictures are drawn, in ms. It lets the panel be painted first. */
const drawingDelay = 1

/**
 * Pictures of tables, one for each style. They are drawn when a list of table styles first opens, and again when the
 * theme of the open presentation has become known or has changed.
 */
export const TableStyles = observer(function TableStyles({ title, value, onChange }: TableStylesProps) {
  const services = useServices()
  const { defaultStyles } = storeTableSettings
  const isEmpty = defaultStyles.length === 0
  useEffect(() => {
    if (!isEmpty) return undefined
    const timer = setTimeout(() => {
      storeTableSettings.setStyles(textEditorOf(services)?.zyl_getTableStylesPreviews(true) ?? [], 'default')
    }, drawingDelay)
    return () => clearTimeout(timer)
  }, [services, isEmpty])
  return (
    <section className="rows">
      <h2>{title}</h2>
      <div className="table-styles" role="group" aria-label={title}>
        {defaultStyles.map((preview, index) => (
          <button
            key={preview.name}
            type="button"
            aria-label={preview.name}
            aria-pressed={preview.name === value}
            onClick={() => onChange(preview.name)}
          >
            <StylePicture preview={preview} delay={index * timeForPicture} />
          </button>
        ))}
      </div>
    </section>
  )
})

/** Time between two pictures, in ms. It lets the panel continue moving. */
const timeForPicture = 16

function StylePicture({ preview, delay }: { readonly preview: TableStylePreview; readonly delay: number }) {
  const [image, setImage] = useState<string>()
  useEffect(() => {
    const timer = setTimeout(() => setImage(preview.image), delay)
    return () => clearTimeout(timer)
  }, [preview, delay])
  return <img src={image} alt="" width="80" height="58" />
}
