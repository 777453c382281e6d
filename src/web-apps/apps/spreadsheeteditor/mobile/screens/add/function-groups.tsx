/*
 * Lets the user find a function and insert it, starting from a short list of popular ones and a
 * row for each group. The records come from the functions store, and a tap on a group passes the
 * matching records to a new page, which sorts them. Both lists are drawn by the same rows, so
 * inserting and opening the explanation work alike in them. The explanation page can insert the
 * function as well, through the same handler.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { IconButton, TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { breakableName, FunctionInfoText } from '../../function-pages'
import { type FunctionRecord, storeFunctions } from '../../stores/functions'
import { onInsertFunction } from './add-controllers'

/** Frequently used functions. Those that the engine has are shown above the groups. */
const popularFunctions = ['SUM', 'AVERAGE', 'COUNT', 'MAX', 'MIN', 'IF', 'VLOOKUP', 'TODAY']

/** Functions, grouped by their purpose. */
export const FunctionGroups = observer(function FunctionGroups() {
  const { translation } = useServices()
  const pages = usePages()
  const all = Object.values(storeFunctions.functions)
  // A Set keeps the order of first occurrence, so groups A, B, A in the store give the rows A, B.
  const groups = [...new Set(all.map(({ group }) => group))]
  // A name that the store doesn't have adds an empty array, which flatMap() drops. The rest keeps
  // the order of popularFunctions.
  const popular = popularFunctions.flatMap(name => storeFunctions.functions[name] ?? [])
  const open = (title: string, functions: readonly FunctionRecord[]) =>
    pages.open(<FunctionsOfGroup title={title} functions={functions} />)
  return (
    <>
      {popular.length > 0 && <FunctionRows functions={popular} />}
      <Rows title={translation.t('View.Add.textGroups')}>
        {groups.map(group => {
          // The group name is part of the translation key, so a new group in the store also needs
          // a text whose name is "sCat" followed by the group.
          const title = translation.t(`View.Add.sCat${group}`)
          return (
            <Row
              key={group}
              title={title}
              opensPage
              onClick={() =>
                open(
                  title,
                  all.filter(each => each.group === group),
                )
              }
            />
          )
        })}
      </Rows>
    </>
  )
})

interface GroupPageProps {
  readonly title: string
  readonly functions: readonly FunctionRecord[]
}

function FunctionsOfGroup({ title, functions }: GroupPageProps) {
  // toSorted() returns a new array and leaves the one from the caller as it is. The captions are
  // compared, because they are what the user reads.
  const sorted = functions.toSorted((one, other) => one.caption.localeCompare(other.caption))
  return (
    <Page title={title}>
      <FunctionRows functions={sorted} />
    </Page>
  )
}

/** List of functions. A tap on a row inserts the function, and the button at its end explains it. */
function FunctionRows({ functions }: { readonly functions: readonly FunctionRecord[] }) {
  // The caption is only for display. The key of a row and the inserted function both come from
  // info.type.
  const services = useServices()
  const pages = usePages()
  const label = services.translation.t('View.Add.textFunctionInfo')
  return (
    <Rows>
      {functions.map(info => (
        <Row
          key={info.type}
          title={breakableName(info.caption)}
          onClick={() => onInsertFunction(services, info.type)}
          end={<IconButton icon="info" label={label} onClick={() => pages.open(<FunctionInfo info={info} />)} />}
        />
      ))}
    </Rows>
  )
}

function FunctionInfo({ info }: { readonly info: FunctionRecord }) {
  // The whole record is passed to this page, so it needs no lookup in the store.
  const services = useServices()
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  const insert = () => onInsertFunction(services, info.type)
  return (
    <Page title={info.caption} action={<TextButton text={text('textInsert')} onClick={insert} />}>
      <FunctionInfoText {...info} />
    </Page>
  )
}
