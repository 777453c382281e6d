/*
 * Lists the things to add that have no tab of their own here: table, link, date and footer,
 * equation and drawing. Each of the first three rows opens its page, and is disabled if the
 * presentation does not allow it. What is allowed is read once when the tab is first rendered.
 */
import { useState } from 'react'
import { DrawRow } from '../../../../common/mobile/draw/draw-row'
import { useServices } from '../../../../common/mobile/services/services-context'
import { usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { NewEquationRow } from '../../../../common/mobile/view/text/new-equation-page'
import { presentationOf } from '../../controller/presentation'
import { FooterPage } from './footer-page'
import { AddLinkPage } from './link-pages'
import { TablePage } from './table-page'

export function OtherTab() {
  const services = useServices()
  const pages = usePages()
  // Counts as not allowed if there is no presentation yet.
  const [canAddLink] = useState(() => presentationOf(services)?.zyl_canAddHyperlink() ?? false)
  // The header and footer settings serve as the test for slides. They are also undefined without a
  // presentation, so that table and footer are disabled and the equation and drawing rows are left
  // out in both cases.
  const [hasSlides] = useState(() => presentationOf(services)?.zyl_getHeaderFooter() !== undefined)
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  return (
    <>
      <Rows>
        <Row
          title={text('textTable')}
          icon="table"
          opensPage
          isDisabled={!hasSlides}
          onClick={() => pages.open(<TablePage />)}
        />
        <Row
          title={text('textLink')}
          icon="link"
          opensPage
          isDisabled={!canAddLink}
          onClick={() => pages.open(<AddLinkPage />)}
        />
        <Row
          title={text('textDateAndFooter')}
          icon="slide"
          opensPage
          isDisabled={!hasSlides}
          onClick={() => pages.open(<FooterPage />)}
        />
      </Rows>
      {hasSlides && (
        <Rows>
          <NewEquationRow
            editor={() => presentationOf(services)}
            textInput={() => presentationOf(services)?.page?.textInput}
          />
          <DrawRow />
        </Rows>
      )}
    </>
  )
}
