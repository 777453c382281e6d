/*
 * Shows a page where the user picks a slide size or a colour scheme for the presentation. Choices
 * are sent to the editor, not written to the store; the store is filled by reading the editor when
 * the page appears and again after each of the listed events. The page observes the store, so it
 * is drawn again when a reading changes the values.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { OptionList } from '../../../../common/mobile/ui/rows'
import { presentationOf } from '../../controller/presentation'
import { storePresentationSettings as settings } from '../../stores/presentation-settings'
import './presentation-page.css'

/** Offered slide sizes: width and height in mm. */
const slideSizes = [
  { size: [254, 190.5], text: 'textStandard' },
  { size: [338.67, 190.5], text: 'textWidescreen' },
  { size: [304.8, 190.5], text: 'textComputerScreen' },
] as const

const events = ['zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/** Page for the size and the colour scheme of all slides. */
export const PresentationPage = observer(function PresentationPage() {
  const services = useServices()
  const text = (name: string) => services.translation.t(`View.Settings.${name}`)
  const editor = presentationOf(services)
  useEffect(() => {
    if (!editor) return undefined
    // Must come before the first reading, because `changeSizeIndex` searches these sizes and finds
    // nothing in an empty list.
    settings.initSlideSizes(slideSizes.map(({ size }) => size))
    const read = () => {
      const { width, height } = editor.zyl_getSlideSize()
      settings.changeSizeIndex(width, height)
      settings.addSchemes(editor.zyl_getColorSchemes())
    }
    read()
    // The same `read` function is registered for each event and unregistered in the cleanup, so no
    // callback of this effect outlives the page or a change of editor.
    for (const event of events) editor.zyl_registerCallback(event, read)
    return () => {
      for (const event of events) editor.zyl_unregisterCallback(event, read)
    }
  }, [editor])
  const resize = (index: number | undefined) => {
    // An undefined index, or one outside the list, gives an empty array, and nothing is sent.
    // Index 1 sends 338.67 and 190.5. The comparison with undefined keeps index 0 valid.
    const [width, height] = (index !== undefined && settings.slideSizes[index]) || []
    if (width !== undefined && height !== undefined) editor?.zyl_setSlideSize(width, height)
  }
  return (
    <Page title={text('textPresentation')}>
      <OptionList<number | undefined>
        title={text('textSlideSize')}
        options={slideSizes.map((offered, value) => ({ value, displayValue: text(offered.text) }))}
        value={settings.slideSizeIndex}
        onChange={resize}
      />
      <section className="rows">
        <h2>{text('textColorSchemes')}</h2>
        <ul>
          {settings.allSchemes?.map(({ name, accents }, index) => (
            <li key={index}>
              <button type="button" className="row" onClick={() => editor?.zyl_setColorScheme(index)}>
                <span className="row-title">{name}</span>
                <span className="scheme-colors">
                  {accents.map(({ r, g, b }, colorIndex) => (
                    <span key={colorIndex} style={{ background: `rgb(${r} ${g} ${b})` }} />
                  ))}
                </span>
              </button>
            </li>
          ))}
        </ul>
      </section>
    </Page>
  )
})
