import { useState } from 'react'
import { ApiKeyInput } from '../../../api-keys/api-key-input.tsx'
import { isLegacyGeminiKey, legacyGeminiKeyMessage } from '../../../api-keys/gemini-key-format.ts'
import { keySaveProblem } from '../../../api-keys/key-access.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { Badge, PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { greenTheme } from '../../../kit/classic/theme.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { ErrorNote } from '../error-note.tsx'
import styles from './remake-setup-step.module.css'

const issueUrl = 'https://aistudio.google.com/apikey'

/** Without the key nothing can be read out of a video. */
export function GeminiKeyBox({ onSaved }: { readonly onSaved: (key: string) => void }) {
  const desktop = useDesktop()
  const [typed, setTyped] = useState('')
  const [problem, setProblem] = useState('')
  const isOld = isLegacyGeminiKey(typed)
  const key = typed.trim()
  const save = async () => {
    if (!key || isOld) return
    try {
      await desktop.setGeminiApiKey(key)
      // From here on the page only knows the key by its handle.
      onSaved((await desktop.getGeminiApiKey()) ?? key)
    } catch (failure) {
      setProblem(keySaveProblem(failure))
    }
  }
  return (
    <section className={styles.card}>
      <Badge color={greenTheme.remixColor}>리메이크</Badge>
      <PageTitle>Gemini API 키가 필요해요</PageTitle>
      <Paragraph>
        영상의 화면 자막을 읽고 대본을 만드는 데 Google Gemini 키를 사용해요. 키가 없으면 다음 단계로 갈 수 없어요.
      </Paragraph>
      <ApiKeyInput
        value={typed}
        onChange={setTyped}
        onEnter={() => void save()}
        label="제미나이 API 키"
        placeholder="AQ.…"
      />
      {isOld && <ErrorNote>{legacyGeminiKeyMessage}</ErrorNote>}
      {problem && <ErrorNote>{problem}</ErrorNote>}
      <button type="button" className={styles.textLink} onClick={() => openLink(desktop, issueUrl)}>
        발급 방법 보기
        <Icon path={iconPaths.arrow} size={14} />
      </button>
      <Button kind="accent" disabled={!key || isOld} onClick={() => void save()}>
        저장하고 계속
      </Button>
    </section>
  )
}
