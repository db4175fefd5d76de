document.querySelector('button')?.addEventListener('click', () => window.Client?.closeWindow())
