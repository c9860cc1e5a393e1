import { Button } from '../../kit/button.tsx'
import { setting } from '../../kit/saving/setting.ts'
import { useStore } from '../../kit/use-store.ts'
import { FacePicture, PortraitPicture } from '../../staff-pictures/face-picture.tsx'
import styles from './team-hero.module.css'
import { ZoomablePhoto } from './zoomable-photo.tsx'

/** One choice for all desks. */
const heroCollapsed = setting<boolean>('team.heroCollapsed', {
  whose: 'computer',
  read: (stored) => stored === '1',
  write: (isCollapsed) => (isCollapsed ? '1' : '0'),
})

function useHeroCollapsed(): readonly [boolean, () => void] {
  const collapsed = useStore(heroCollapsed)
  return [collapsed, () => heroCollapsed.set(!collapsed)]
}

interface TeamHeroProps {
  readonly portrait: string
  readonly face: string
  readonly greet: string
  /** Line breaks are shown. */
  readonly sub: string
  readonly name: string
  /** A colleague who shares the desk. */
  readonly dualFaceUrl?: string
}

/** A large greeting that can be folded away. */
export function TeamHero({ portrait, face, greet, sub, name, dualFaceUrl }: TeamHeroProps) {
  const [collapsed, toggle] = useHeroCollapsed()
  const second = (size: number) =>
    dualFaceUrl && (
      <span className={styles.second}>
        <FacePicture src={dualFaceUrl} size={size} />
      </span>
    )
  if (collapsed) {
    return (
      <button type="button" className={styles.folded} aria-expanded={false} onClick={toggle}>
        <span className={styles.pair}>
          <FacePicture src={face} size={32} />
          {second(15)}
        </span>
        <span className={styles.name}>{name}</span>
        <span className={styles.more}>소개 펼치기 ⌄</span>
      </button>
    )
  }
  return (
    <section className={styles.hero}>
      <ZoomablePhoto src={face} alt={name} caption={name}>
        <PortraitPicture src={portrait} />
        {second(30)}
      </ZoomablePhoto>
      <div className={styles.words}>
        <h1 className={styles.greet}>{greet}</h1>
        <p className={styles.sub}>{sub}</p>
      </div>
      <Button look="quiet" title="소개 접기" onClick={toggle}>
        접기 ⌃
      </Button>
    </section>
  )
}
