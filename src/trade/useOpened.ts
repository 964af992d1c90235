import { useState } from 'react'

/** What a sheet was opened for: anew each time, and still there while it slides away. */
export function useOpened<Subject>() {
  const [opened, setOpened] = useState<{ number: number; visible: boolean; subject: Subject }>()
  return {
    opened,
    open: (subject: Subject) =>
      setOpened((last) => ({ number: (last?.number ?? 0) + 1, visible: true, subject })),
    close: () => setOpened((last) => last && { ...last, visible: false }),
  }
}
