import { useEffect, useRef, useState } from 'react'
import { clampLogoWidth, defaultLogoPos } from '../../../common/longform/logo-place.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { humanizeTaskError } from '../../kit/texts/task-errors.ts'
import type { SaveProfile, StyleDials } from './style-dials.ts'

export interface LogoTools {
  readonly pick: () => void
  readonly paste: () => void
  readonly cutOut: () => void
  readonly makeRound: () => void
  readonly remove: () => void
  readonly busy: 'cutout' | 'circle' | null
}

/** Brings a logo in and prepares it. */
export function useLogo({ profile, say, save }: StyleDials, saveProfile: SaveProfile): LogoTools {
  const desktop = useDesktop()
  const [busy, setBusy] = useState<LogoTools['busy']>(null)
  const { logoPath } = profile
  const shown = useRef(logoPath)
  useEffect(() => {
    shown.current = logoPath
  }, [logoPath])

  const telling = async (work: () => Promise<void>) => {
    try {
      await work()
    } catch (error) {
      say(humanizeTaskError(error).text)
    }
  }
  const adopt = async (path: string, message: string) => {
    const place = { logoPos: profile.logoPos ?? defaultLogoPos, logoWidth: clampLogoWidth(profile.logoWidth) }
    await saveProfile({ logoPath: path, ...place })
    say(`${message} — 미리보기에서 끌어서 자리를 잡으세요`)
  }
  const prepare = async (op: 'cutout' | 'circle', done: string, missed: string) => {
    if (!logoPath || busy) return
    setBusy(op)
    await telling(async () => {
      const { path } = await desktop.stylePrepareImage({ path: logoPath, ...(op === 'circle' && { op }) })
      if (!path) return say(missed)
      // Another picture has taken its place meanwhile.
      if (shown.current !== logoPath) return
      await saveProfile({ logoPath: path })
      say(done)
    })
    setBusy(null)
  }
  return {
    busy,
    pick: () =>
      void telling(async () => {
        const path = await desktop.stylePickImage().catch(() => null)
        if (path) await adopt(path, '로고를 넣었어요')
      }),
    paste: () =>
      void telling(async () => {
        const path = await desktop.longformPasteLogo()
        if (path) await adopt(path, '붙여 넣은 그림을 로고로 넣었어요')
        else say('클립보드에 그림이 없어요 — 그림을 복사한 뒤(캡처·우클릭 복사) 다시 눌러 주세요')
      }),
    cutOut: () =>
      void prepare(
        'cutout',
        '배경을 뺐어요 — 단색 배경만 빠져요(사진처럼 복잡한 배경은 그대로)',
        '배경을 못 뺐어요 — 그림을 다시 골라 주세요',
      ),
    makeRound: () =>
      void prepare(
        'circle',
        '동그랗게 잘랐어요 — 가운데 정사각형을 원으로(세로 사진은 위쪽)',
        '동그랗게 못 잘랐어요 — 그림을 다시 골라 주세요',
      ),
    remove: () => save({ logoPath: null }),
  }
}
