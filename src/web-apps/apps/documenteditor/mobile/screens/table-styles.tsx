import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../common/mobile/services/services-context'
import { wordEditorOf } from '../controller/word-document'
import { storeTableSettings } from '../stores/table-settings'
import './table-styles.css'

interface TableStylesProps {
  readonly title: string
  /** The id of the chosen style. */
  readonly value: string | undefined
  readonly onChange: (styleId: string) => void
}

/** In ms: the panel is painted before the pictures are drawn. */
const drawingDelay = 1

/** Pictures of tables, one for each style. They are drawn when the first of these lists opens. */
export const TableStyles = observer(function TableStyles({ title, value, onChange }: TableStylesProps) {
  const services = useServices()
  const { defaultStyles } = storeTableSettings
  useEffect(() => {
    if (storeTableSettings.defaultStyles.length > 0) return undefined
    const timer = setTimeout(() => {
      storeTableSettings.setStyles(wordEditorOf(services)?.zyl_getTableStylesPreviews(true) ?? [], 'default')
    }, drawingDelay)
    return () => clearTimeout(timer)
  }, [services])
  return (
    <section className="rows">
      <h2>{title}</h2>
      <div className="table-styles" role="group" aria-label={title}>
        {defaultStyles.map(({ styleId, name, image }) => (
          <button
            key={styleId}
            type="button"
            aria-label={name}
            aria-pressed={styleId === value}
            onClick={() => onChange(styleId)}
          >
            <img src={image} alt="" width="80" height="58" />
          </button>
        ))}
      </div>
    </section>
  )
})
