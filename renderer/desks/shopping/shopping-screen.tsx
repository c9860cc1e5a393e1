import { patchStore } from '../../../common/store.ts'
import { Button } from '../../kit/button.tsx'
import { useStore } from '../../kit/use-store.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { requestExport } from '../../retelling/making/request-export.ts'
import { MaterialView } from '../../retelling/material/material-view.tsx'
import { isChangingScene } from '../../retelling/short-desk.ts'
import type { ShortKind } from '../../retelling/short-kind.ts'
import { ShortScreen } from '../../retelling/short-screen.tsx'
import { SceneBoard } from './scenes/scene-board.tsx'
import { searchScenes } from './scenes/scene-work.ts'
import { shoppingCard } from './shopping-card.ts'
import { shoppingMemberOf } from './shopping-desks.ts'
import { shoppingKinds } from './shopping-kind.ts'

/** The desks that make shorts about products. */
export default function ShoppingScreen({ desk }: { readonly desk: DeskViewModel }) {
  const kind = shoppingKinds[shoppingMemberOf(desk.member)]
  return <ShortScreen desk={desk} kind={kind} Material={ShoppingMaterial} />
}

function ShoppingMaterial({ kind }: { readonly kind: ShortKind }) {
  const { context } = useOfficeRoom()
  const { desk } = kind
  const search = () => {
    const { script } = desk.board.get()
    if (script) void searchScenes(context, kind, script)
  }
  return (
    <MaterialView
      kind={kind}
      card={shoppingCard}
      onRetry={search}
      onResearch={search}
      resultWays={<ResultWays kind={kind} />}
      Scenes={SceneBoard}
    />
  )
}

/** Scenes can still be changed, and the short be made again. */
function ResultWays({ kind }: { readonly kind: ShortKind }) {
  const { context } = useOfficeRoom()
  const { board, side } = kind.desk
  const hasScenes = useStore(board, ({ scenes }) => scenes !== null)
  const hasChanged = useStore(board, ({ scenesChanged }) => scenesChanged)
  const showsScenes = useStore(side, (now) => now.showsScenes)
  const isChanging = useStore(side, isChangingScene)
  if (!hasScenes) return null
  return (
    <>
      {hasChanged && (
        <Button
          look="banner"
          title="목소리는 그대로 다시 쓰고 바꾼 장면만 새로 깔아요"
          disabled={isChanging}
          onClick={() => void requestExport(context, kind)}
        >
          바꾼 장면으로 다시 만들기
        </Button>
      )}
      <Button look="bannerQuiet" onClick={() => patchStore(side, { showsScenes: !showsScenes })}>
        {showsScenes ? '장면 접기' : '장면 바꾸기'}
      </Button>
    </>
  )
}
