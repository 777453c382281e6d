/*
 * Shows the document's title, author and dates together with its counts of pages, words,
 * paragraphs and symbols. Opening the page starts a count in the engine, whose reports go into a
 * shared store; the page observes that store and renders again as the numbers change. The
 * properties take another path: they are read from the engine during each render.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'

/** Page with the properties and statistics of the document. The numbers grow while the engine is counting. */
export const InformationPage = observer(function InformationPage() {
  const services = useServices()
  const { translation, stores } = services
  const { storeDocumentInfo, storeAppOptions } = stores
  const text = (name: string) => translation.t(`Settings.${name}`)
  useEffect(() => {
    const editor = wordEditorOf(services)
    const count = (statistics: Parameters<typeof storeDocumentInfo.changeCount>[0]) =>
      storeDocumentInfo.changeCount(statistics)
    // Registered before the count starts, so that a result reported right away isn't missed.
    editor?.zyl_registerCallback('zyl_onDocumentStatistics', count)
    editor?.zyl_startStatistics()
    // Passes the very function that was registered, which is why it is kept in a constant of the
    // effect.
    return () => editor?.zyl_unregisterCallback('zyl_onDocumentStatistics', count)
  }, [services, storeDocumentInfo])
  const known = wordEditorOf(services)?.zyl_getDocumentProperties()
  // An unknown time stays undefined, so that its row is left out instead of showing "Invalid
  // Date". The explicit comparison keeps 0, which is a valid time.
  const shown = (time: number | undefined) =>
    time === undefined
      ? undefined
      : new Date(time).toLocaleString(storeAppOptions.lang, { dateStyle: 'medium', timeStyle: 'short' })
  const { pageCount, wordsCount, paragraphCount, symbolsCount, symbolsWSCount } = storeDocumentInfo.infoObj
  // An empty title falls back to the one that came with the opened file. Rows without a value are
  // dropped.
  const properties = [
    ['textTitle', known?.title || storeDocumentInfo.dataDoc?.title],
    ['textAuthor', known?.creator],
    ['textCreated', shown(known?.created)],
    ['textModified', shown(known?.modified)],
  ] as const
  // Unlike the properties, a count of 0 keeps its row, because it is turned into the text "0"
  // first.
  const counts = [
    ['textPages', pageCount],
    ['textWords', wordsCount],
    ['textParagraphs', paragraphCount],
    ['textSymbols', symbolsCount],
    ['textSymbolsWithBlanks', symbolsWSCount],
  ] as const
  return (
    <Page title={text('textInformation')}>
      <Rows>{properties.map(([title, value]) => value && <Fact key={title} title={text(title)} value={value} />)}</Rows>
      <Rows>
        {counts.map(([title, count]) => (
          <Fact key={title} title={text(title)} value={count.toLocaleString(storeAppOptions.lang)} />
        ))}
      </Rows>
    </Page>
  )
})

function Fact({ title, value }: { readonly title: string; readonly value: string }) {
  return (
    <li className="row">
      <span className="row-title">{title}</span>
      <span className="row-value">{value}</span>
    </li>
  )
}
