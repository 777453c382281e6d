/** Pages of a panel. They lie on top of each other, and each has a bar with its title or with tabs. */

import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import { observer } from 'mobx-react-lite'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'
import { IconButton, TextButton } from './buttons'
import { usePanelTitleId } from './kit-panel'
import { usePageFocus } from './page-focus'
import { useClosePanel } from './panels'

interface PageStack {
  /** Opens a page, which slides over the page of the caller. */
  open(page: ReactNode): void
  back(): void
}

interface StackPlace extends PageStack {
  readonly isFirst: boolean
  /** Section of the locale file that contains the panel's texts. */
  readonly section: string
  /** Closes all pages but the first one immediately. */
  closeOthers(): void
}

const Place = createContext<StackPlace | undefined>(undefined)

function usePlace(): StackPlace {
  const place = useContext(Place)
  if (!place) throw new Error('The page stands outside of a panel’s pages')
  return place
}

export const usePages: () => PageStack = usePlace

/** Whether no other page lies over the caller's page. */
const IsOnTop = createContext(true)

interface PagesProps {
  readonly section: string
  /** First page. */
  readonly children: ReactNode
}

interface OpenedPage {
  readonly id: number
  readonly page: ReactNode
  /** Whether the page is moving out of sight. */
  readonly isLeaving: boolean
}

export function Pages({ section, children }: PagesProps) {
  const { openPanels } = useServices()
  const [opened, setOpened] = useState<readonly OpenedPage[]>([])
  const depth = opened.filter(({ isLeaving }) => !isLeaving).length

  const open = useCallback((page: ReactNode) => {
    setOpened(pages => [...pages, { id: (pages.at(-1)?.id ?? 0) + 1, page, isLeaving: false }])
  }, [])
  const back = useCallback(() => {
    setOpened(pages => {
      const top = pages.findLast(({ isLeaving }) => !isLeaving)
      return pages.map(page => (page === top ? { ...page, isLeaving: true } : page))
    })
  }, [])
  const closeOthers = useCallback(() => setOpened([]), [])
  const remove = (id: number) => setOpened(pages => pages.filter(page => page.id !== id))
  const element = usePageFocus(depth)
  // The phone's back key closes one page after another.
  useEffect(() => (depth > 0 ? openPanels.add(back) : undefined), [depth, back, openPanels])

  const first = useMemo(() => ({ open, back, closeOthers, section, isFirst: true }), [open, back, closeOthers, section])
  const others = useMemo(() => ({ ...first, isFirst: false }), [first])
  return (
    <div ref={element} className="panel-pages">
      <div className="panel-page" inert={depth > 0}>
        <IsOnTop value={depth === 0}>
          <Place value={first}>{children}</Place>
        </IsOnTop>
      </div>
      {opened.map(({ id, page, isLeaving }, index) => (
        <div
          key={id}
          className={`panel-page ${isLeaving ? 'leaving' : 'entering'}`}
          inert={isLeaving || index + 1 < depth}
          onAnimationEnd={event => isLeaving && event.target === event.currentTarget && remove(id)}
        >
          <IsOnTop value={!isLeaving && index + 1 === depth}>
            <Place value={others}>{page}</Place>
          </IsOnTop>
        </div>
      ))}
    </div>
  )
}

/** Returns the id for the title of the caller's page if it is the visible one. The panel is named after that title. */
function useTitleId(): string | undefined {
  const titleId = usePanelTitleId()
  return useContext(IsOnTop) ? titleId : undefined
}

interface PageProps {
  readonly title: string
  /** Main action of the page, at the end of its bar. */
  readonly action?: ReactNode
  /**
   * Text of the back button if going back discards what the user has typed. The action is then the only other way to
   * leave.
   */
  readonly cancelText?: string
  readonly children: ReactNode
}

export function Page({ title, action, cancelText, children }: PageProps) {
  const titleId = useTitleId()
  return (
    <>
      <PanelBar action={action} cancelText={cancelText}>
        <h1 id={titleId}>{title}</h1>
      </PanelBar>
      <div className="page-content">{children}</div>
    </>
  )
}

export interface PageTab {
  readonly id: string
  readonly caption: string
  /** Icon that is shown instead of the caption. */
  readonly icon?: string
  readonly content: ReactNode
}

interface TabbedPageProps {
  readonly tabs: readonly PageTab[]
  /** Id of the tab that is selected at first. If no tab has this id, the first tab is selected. */
  readonly activeTab?: string | undefined
  readonly onTabChange?: (id: string) => void
}

/** Page with several tabs, of which one is visible. If there is only one, its caption becomes the title. */
export function TabbedPage({ tabs, activeTab, onTabChange }: TabbedPageProps) {
  const { device } = useServices()
  const [chosen, setChosen] = useState(activeTab)
  const active = tabs.find(({ id }) => id === chosen) ?? tabs[0]
  const { closeOthers } = usePlace()
  const titleId = useTitleId()
  // Pages that were opened from a tab belong to it, so they close when another tab is selected.
  useLayoutEffect(() => closeOthers, [active?.id, closeOthers])
  if (!active) return null
  if (tabs.length === 1) return <Page title={active.caption}>{active.content}</Page>
  const choose = (id: string) => {
    setChosen(id)
    onTabChange?.(id)
  }
  return (
    <>
      <PanelBar>
        <div className="tabs">
          <div className="tab-row" role="tablist">
            {tabs.map(({ id, caption, icon }) => (
              <button
                key={id}
                id={id === active.id ? titleId : undefined}
                type="button"
                role="tab"
                aria-selected={id === active.id}
                aria-label={caption}
                onClick={() => choose(id)}
              >
                {icon === undefined ? caption : <Icon name={icon} />}
              </button>
            ))}
            {device.android && <TabHighlight count={tabs.length} index={tabs.indexOf(active)} />}
          </div>
        </div>
      </PanelBar>
      <div key={active.id} className="page-content" role="tabpanel">
        {active.content}
      </div>
    </>
  )
}

/** Highlight that moves below the selected tab. */
function TabHighlight({ count, index }: { readonly count: number; readonly index: number }) {
  const width = 100 / count
  return <span className="tab-highlight" style={{ width: `${width}%`, insetInlineStart: `${index * width}%` }} />
}

/** Bar of a page, with the back button, the title or tabs, and on a phone the close button. */
const PanelBar = observer(function PanelBar(props: Omit<PageProps, 'title'>) {
  const { action, cancelText, children } = props
  const { device, translation } = useServices()
  const { isFirst, section, back } = usePlace()
  const close = useClosePanel()
  return (
    <header className="panel-bar">
      <div className="bar-start">
        {cancelText !== undefined && <TextButton text={cancelText} onClick={back} />}
        {cancelText === undefined && !isFirst && (
          <TextButton icon="back" text={translation.t(`${section}.textBack`)} onClick={back} />
        )}
      </div>
      {children}
      <div className="bar-end">
        {action}
        {device.isPhone && cancelText === undefined && (
          <IconButton
            icon={device.ios ? 'close' : 'collapse'}
            label={translation.t('Common.Panel.textClose')}
            onClick={close}
          />
        )}
      </div>
    </header>
  )
})
