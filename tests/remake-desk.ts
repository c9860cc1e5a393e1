import { execFileSync } from 'node:child_process'
import path from 'node:path'
import { openOffice } from './open-office.ts'

/** The application in front of somebody who makes remakes, with a film in the archive. */
export async function openRemakeDesk() {
  const office = await openOffice()
  const { page, choose, typeInto, desktop, home } = office
  const film = path.join(home, 'night-market.mp4')
  const [picture, sound] = ['testsrc2=size=320x180:rate=10:duration=90', 'sine=frequency=300:duration=90']
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', sound, film])
  await desktop('searchIndex', film)
  const typeLink = (link: string) => typeInto('레퍼런스 쇼츠 링크', link)
  return {
    ...office,
    film,
    typeLink,
    startRun: async (link: string) => {
      await typeLink(link)
      await choose('디테일 제작 →')
    },
    finalScript: () =>
      page().$$eval('textarea[aria-label$="최종 대본"]', (lines) =>
        lines.map((line) => (line as HTMLTextAreaElement).value),
      ),
  }
}
