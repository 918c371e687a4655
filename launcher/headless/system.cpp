// Other programs run, so that what follows them can be tested; there is no shell, no screen and no gamepad.
#include "launcher/system.h"

#include "host/files.h"
#include "launcher/headless/pads.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

struct ChildProgram::Handles {
    pid_t process = 0;
    u32 error = 0;
    int status = -1;  // the exit code, once it is known
    bool ended = false;

    void look(int options) {
        int how = 0;
        if (!process || ended || waitpid(process, &how, options) != process) return;
        ended = true;
        status = WIFEXITED(how) ? WEXITSTATUS(how) : -1;
    }
};

ChildProgram::ChildProgram() : handles(std::make_unique<Handles>()) {}
ChildProgram::~ChildProgram() { stop(); }
ChildProgram::ChildProgram(ChildProgram&&) noexcept = default;
ChildProgram& ChildProgram::operator=(ChildProgram&& other) noexcept {
    std::swap(handles, other.handles);
    return *this;
}

static void become(const ProgramStart& start) {
    const std::string log = start.log.empty() ? "/dev/null" : start.log;
    const int output = open(log.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
    dup2(output, STDOUT_FILENO);
    dup2(output, STDERR_FILENO);
    if (!start.folder.empty() && chdir(start.folder.c_str()) != 0) _exit(127);
    for (const std::string& entry : start.environment) putenv(const_cast<char*>(entry.c_str()));
    std::vector<char*> arguments{const_cast<char*>(start.program.c_str())};
    for (const std::string& argument : start.arguments) arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    execv(start.program.c_str(), arguments.data());
    _exit(127);
}

bool ChildProgram::start(const ProgramStart& start) {
    stop();
    *handles = {};
    if (access(start.program.c_str(), X_OK) != 0) {
        handles->error = u32(errno);
        return false;
    }
    handles->process = fork();
    if (handles->process == 0) become(start);
    return true;
}

u32 ChildProgram::error() const { return handles->error; }
u32 ChildProgram::id() const { return u32(handles->process); }
bool ChildProgram::running() const {
    handles->look(WNOHANG);
    return handles->process && !handles->ended;
}
int ChildProgram::exit_code() const {
    handles->look(WNOHANG);
    return handles->status;
}
int ChildProgram::wait() const {
    handles->look(0);
    return handles->status;
}
void ChildProgram::stop() {
    if (!handles || !running()) return;
    kill(handles->process, SIGKILL);
    handles->look(0);
}
void ChildProgram::set_free() {}
void ChildProgram::let_show() const {}

bool launcher_restart() { return false; }
void launcher_open_folder(const std::string&) {}
void launcher_open_url(const std::string&) {}
std::string launcher_load_changelog() { return {}; }
std::string launcher_pick_file(const std::string&, const std::string&, const std::string&) { return {}; }
int launcher_refresh_rate() { return 60; }
DisplayModes launcher_display_modes() { return {{1920, 1080}, {}}; }
void launcher_open_gamepads() {}
void launcher_close_gamepads() {}
std::vector<std::string> launcher_gamepad_names() { return {}; }
PadButtons launcher_pad_buttons() { return headless_pads; }
void launcher_close_pad_buttons() {}
