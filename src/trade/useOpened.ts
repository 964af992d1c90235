import { useState } from 'react'

/** Remembers what a sheet was opened for, also during its closing animation. */
export function useOpened<Subject>() {
  const [opened, setOpened] = useState<{ number: number; visible: boolean; subject: Subject }>()
  return {
    opened,
    open: (subject: Subject) =>
      setOpened((last) => ({ number: (last?.number ?? 0) + 1, visible: true, subject })),
    close: () => setOpened((last) => last && { ...last, visible: false }),
  }
}
