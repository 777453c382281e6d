/** The pages of a panel. One lies over the other; each has a bar with its title, or with tabs. */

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
import { useClosePanel } from './panels'

interface PageStack {
  /** The page slides over the one that its caller stands in. */
  open(page: ReactNode): void
  back(): void
}

interface StackPlace extends PageStack {
  readonly isFirst: boolean
  /** The section of the locale file that has the panel's texts. */
  readonly section: string
  /** Closes all pages but the first, at once. */
  closeOthers(): void
}

const Place = createContext<StackPlace | undefined>(undefined)

function usePlace(): StackPlace {
  const place = useContext(Place)
  if (!place) throw new Error('The page stands outside of a panel’s pages')
  return place
}

export const usePages: () => PageStack = usePlace

interface PagesProps {
  readonly section: string
  /** The first page. */
  readonly children: ReactNode
}

interface OpenedPage {
  readonly id: number
  readonly page: ReactNode
  /** It is moving out of sight. */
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
  // The phone's back key leaves one page after another.
  useEffect(() => (depth > 0 ? openPanels.add(back) : undefined), [depth, back, openPanels])

  const first = useMemo(() => ({ open, back, closeOthers, section, isFirst: true }), [open, back, closeOthers, section])
  const others = useMemo(() => ({ ...first, isFirst: false }), [first])
  return (
    <div className="panel-pages">
      <div className="panel-page" inert={depth > 0}>
        <Place value={first}>{children}</Place>
      </div>
      {opened.map(({ id, page, isLeaving }, index) => (
        <div
          key={id}
          className={`panel-page ${isLeaving ? 'leaving' : 'entering'}`}
          inert={isLeaving || index + 1 < depth}
          onAnimationEnd={event => isLeaving && event.target === event.currentTarget && remove(id)}
        >
          <Place value={others}>{page}</Place>
        </div>
      ))}
    </div>
  )
}

interface PageProps {
  readonly title: string
  /** What the page is for, at the end of its bar. */
  readonly action?: ReactNode
  /** On the way back, where that gives up what was typed. The action is then the only other way out. */
  readonly cancelText?: string
  readonly children: ReactNode
}

export function Page({ title, action, cancelText, children }: PageProps) {
  return (
    <>
      <PanelBar action={action} cancelText={cancelText}>
        <h1>{title}</h1>
      </PanelBar>
      <div className="page-content">{children}</div>
    </>
  )
}

export interface PageTab {
  readonly id: string
  readonly caption: string
  /** Shown in place of the caption. */
  readonly icon?: string
  readonly content: ReactNode
}

interface TabbedPageProps {
  readonly tabs: readonly PageTab[]
  /** Shows first; the first tab when there is none with this id. */
  readonly activeTab?: string | undefined
  readonly onTabChange?: (id: string) => void
}

/** Several contents side by side, one of which shows. A single one shows its caption as title. */
export function TabbedPage({ tabs, activeTab, onTabChange }: TabbedPageProps) {
  const { device } = useServices()
  const [chosen, setChosen] = useState(activeTab)
  const active = tabs.find(({ id }) => id === chosen) ?? tabs[0]
  const { closeOthers } = usePlace()
  // What a tab has opened is about the same thing as the tab, and goes with it.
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
                type="button"
                role="tab"
                aria-selected={id === active.id}
                aria-label={caption}
                onClick={() => choose(id)}
              >
                {icon === undefined ? caption : <Icon name={icon} />}
              </button>
            ))}
            {device.android && <TabHighlight count={tabs.length} place={tabs.indexOf(active)} />}
          </div>
        </div>
      </PanelBar>
      <div key={active.id} className="page-content" role="tabpanel">
        {active.content}
      </div>
    </>
  )
}

/** Slides along under the tabs. */
function TabHighlight({ count, place }: { readonly count: number; readonly place: number }) {
  const width = 100 / count
  return <span className="tab-highlight" style={{ width: `${width}%`, insetInlineStart: `${place * width}%` }} />
}

/** The way back, what the page is about, and on a phone the way out. */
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
