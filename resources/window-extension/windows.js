// The application speaks to this worker over its debugging pipe; it needs no code of its own.
