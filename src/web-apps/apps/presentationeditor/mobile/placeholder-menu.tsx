/*
 * Reacts to the buttons that the editor shows in empty placeholders. A picture is requested from
 * the editor at once; a table, chart or SmartArt opens a panel at the touched point. The chosen
 * kind is kept in state, its code is loaded on demand, and the panel opens when the page component
 * is there.
 */
import { useCallback, useEffect, useState } from 'react'
import { useServices } from '../../common/mobile/services/services-context'
import { useLater } from '../../common/mobile/ui/later'
import { Pages } from '../../common/mobile/ui/pages'
import { Panel } from '../../common/mobile/ui/panels'
import { placeAreaTarget } from '../../common/mobile/utils/editing-area'
import { presentationOf } from './controller/presentation'

/**
 * Links the element that is moved to the touched point with the panel that points at it, so both
 * must use this id.
 */
const TARGET_ID = 'idx-placeholder-target'

/**
 * The keys of the result must match the kinds in openPage, which are used to look up the page.
 */
async function loadPages() {
  const [{ TablePage }, { NewChartPage }, { SmartArtPage }] = await Promise.all([
    import('./screens/add/table-page'),
    import('../../common/mobile/view/charts/new-chart-page'),
    import('./screens/add/smart-art-page'),
  ])
  return { table: TablePage, chart: NewChartPage, smartart: SmartArtPage }
}

/** Pages that the buttons in empty placeholders open. The inserted object replaces the placeholder. */
export function PlaceholderMenu() {
  const services = useServices()
  const [openPage, setOpenPage] = useState<'table' | 'chart' | 'smartart'>()
  const close = useCallback(() => setOpenPage(undefined), [])
  const pages = useLater(loadPages, openPage !== undefined, close)
  // Stays undefined while no kind is chosen or the code is still loading, so the panel never opens
  // empty.
  const Page = openPage && pages?.[openPage]
  useEffect(() => {
    const open = (kind: string, x: number, y: number) => {
      if (kind === 'image') return void presentationOf(services)?.zyl_addImage()
      // The target is placed before the state changes, so the panel finds it at the right point
      // when it opens.
      placeAreaTarget(TARGET_ID, { x, y })
      if (kind === 'table' || kind === 'chart' || kind === 'smartart') setOpenPage(kind)
    }
    const listen = () => presentationOf(services)?.zyl_registerCallback('zyl_onPlaceholderButton', open)
    // The editor may be created before or after this component is mounted. If it isn't there yet,
    // registration waits for the event.
    if (presentationOf(services)) listen()
    else services.notifications.on('engineCreated', listen)
    // Removing needs the same function objects that were registered, which is why open and listen
    // belong to this effect.
    return () => {
      services.notifications.off('engineCreated', listen)
      presentationOf(services)?.zyl_unregisterCallback('zyl_onPlaceholderButton', open)
    }
  }, [services])
  return (
    <Panel
      isOpen={Page !== undefined}
      onClose={close}
      target={`#${TARGET_ID}`}
      phoneClass="placeholder-popup"
      tabletId="placeholder-popover"
    >
      <Pages section="View.Add">{Page && <Page />}</Pages>
    </Panel>
  )
}
