#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <sstream>

namespace {

/// Repeats all failures at the end of the run. Where they are first printed, they are hard to find among thousands of log lines.
class FailureSummary : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo& test) override {
        constexpr int mostPerTest = 3;
        const testing::TestResult& result = *test.result();
        for (int i = 0, told = 0; i < result.total_part_count() && told < mostPerTest; ++i) {
            const testing::TestPartResult& part = result.GetTestPartResult(i);
            if (!part.failed()) continue;
            ++told;
            summary << '\n' << test.test_suite_name() << '.' << test.name();
            if (part.file_name()) summary << ", " << part.file_name() << ':' << part.line_number();
            summary << '\n' << WithoutMiddle(part.summary()) << '\n';
        }
    }

    void OnTestProgramEnd(const testing::UnitTest&) override { std::cout << summary.str() << std::flush; }

    /// Shortens a long message. Its beginning says what was expected, its end has the difference and the test's own words.
    static std::string WithoutMiddle(std::string message) {
        constexpr std::size_t longestHalf = 500;
        if (message.size() > 2 * longestHalf) message.replace(longestHalf, message.size() - 2 * longestHalf, "\n[...]\n");
        return message;
    }

    std::ostringstream summary;
};

/// Excludes all tests whose source is not in or below that folder.
void KeepTestsOf(std::string_view folder) {
    std::string filter = GTEST_FLAG_GET(filter);
    if (filter.find('-') == std::string::npos) filter += '-';
    const testing::UnitTest& all = *testing::UnitTest::GetInstance();
    for (int i = 0; i < all.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *all.GetTestSuite(i);
        for (int k = 0; k < suite.total_test_count(); ++k)
            if (const testing::TestInfo& test = *suite.GetTestInfo(k); !std::string_view(test.file()).starts_with(folder))
                filter += std::string(":") + suite.name() + '.' + test.name();
    }
    GTEST_FLAG_SET(filter, filter);
}

}    // namespace

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FailureSummary);
    // Makes a software driver draw without threads. Waking them takes longer than drawing a tiny picture.
    ::setenv("LP_NUM_THREADS", "0", 0);
    // The oldest version that the client runs on. Software drivers would offer a newer one.
    ::setenv("MESA_GLES_VERSION_OVERRIDE", "3.1", 0);
    if (const char* only = std::getenv("TEST_FOLDER")) KeepTestsOf(only);

    // Each run has its own folder for temporary files, so that tests of two checkouts can run at the same time.
    std::string folder = std::filesystem::temp_directory_path() / "tests.XXXXXX";
    if (!::mkdtemp(folder.data())) {
        std::cerr << "No folder for temporary files: " << folder << '\n';
        return 1;
    }
    for (const char* name : {"TMPDIR", "TEST_TMPDIR"}) ::setenv(name, (folder + '/').c_str(), 1);
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return result;
}
