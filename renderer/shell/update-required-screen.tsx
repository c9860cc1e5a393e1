import { Button } from '../kit/classic/button.tsx'
import { Paragraph } from '../kit/classic/surface.tsx'
import { ignoreFailure, useDesktop } from '../kit/desktop-context.ts'
import { GateCard } from './gate-card.tsx'

/** Stands in front of everything when the account service demands a newer version. */
export function UpdateRequiredScreen({ downloadUrl }: { readonly downloadUrl: string | undefined }) {
  const desktop = useDesktop()
  return (
    <GateCard picture="⬆️" title="업데이트가 필요해요">
      <Paragraph>
        이 버전은 더 이상 사용할 수 없어요.
        <br />
        최신 버전으로 업데이트하면 계속 사용할 수 있어요.
      </Paragraph>
      {downloadUrl && (
        <>
          <Button kind="accent" size="lg" onClick={() => ignoreFailure(desktop.searchOpenExternal(downloadUrl))}>
            다운로드 페이지 열기
          </Button>
          <Paragraph>{downloadUrl}</Paragraph>
        </>
      )}
    </GateCard>
  )
}
