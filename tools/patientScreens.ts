// Screen tests wait for what they look for. A busy machine may take its time; only a real fault uses all of it.
import { configure } from '@testing-library/react'

configure({ asyncUtilTimeout: 15_000 })
